#pragma once

/// Lets `handler` answer Ctrl-C, "kill" and the end of the terminal, unless somebody does already. What is ignored stays so.
void VoAnswerEndSignals(void (*handler)(int));
/// Ends the program as if nobody had answered.
void VoEndBySignal(int signal);
