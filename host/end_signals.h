#pragma once

/// Lets `to` answer Ctrl-C, "kill" and the end of the terminal wherever `from` did. What is ignored stays so.
void VoAnswerEndSignals(void (*from)(int), void (*to)(int));
