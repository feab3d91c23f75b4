/*
 * Offers a text on the X clipboard and fetches what is offered there, each over an XCB connection
 * of its own. Offer makes an Owner, whose thread answers requests until another program takes the
 * clipboard or the Owner is destroyed. Take makes a Receiver, which asks for UTF-8 first and for
 * Western text after a refusal. Texts longer than kPiece travel in pieces: the receiver deletes
 * the property to ask for the next one, and an empty piece ends the text.
 */
#include "host/window/x_clipboard.h"

#include "core/text/string.h"
#include "core/thread/thread.h"

#include <poll.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <vector>

namespace {

/// What a server takes in one request, whatever its extensions.
constexpr std::size_t kPiece = 200'000;
/// Nobody pastes more, whatever another program offers.
constexpr std::size_t kLongest = std::size_t{1} << 28;

// XCB allocates replies and events with malloc, so they need free instead of delete.
struct FreeReply {
    void operator()(void* memory) const { std::free(memory); }
};
template <class T>
using Reply = std::unique_ptr<T, FreeReply>;
using Event = Reply<xcb_generic_event_t>;

template <class T>
const T& As(const Event& event) {
    return *reinterpret_cast<const T*>(event.get());
}
// The top bit marks events that a client has sent with xcb_send_event. The answer to a paste
// arrives that way, so without the mask it wouldn't equal XCB_SELECTION_NOTIFY.
int GetKind(const Event& event) {
    return event->response_type & 0x7f;
}

// Old programs know Western European texts only, with a byte for each letter.

std::string ToWestern(const std::string& text) {
    const VoString letters = VoString::FromUTF8(text);
    std::string western;
    // é (0xE9) stays one byte, while € (0x20AC) has no place in Latin-1 and becomes a question
    // mark.
    for (int i = 0; i < letters.GetLength(); ++i)
        western += letters[i] < 256 ? static_cast<char>(letters[i]) : '?';
    return western;
}

std::string FromWestern(const std::string& western) {
    std::string text;
    for (const char byte : western) {
        const auto letter = static_cast<unsigned char>(byte);
        // Codes from 0x80 take two bytes in UTF-8. For é, 0xE9 >> 6 is 3, which gives 0xC3, and
        // the lower six bits, 0x29, give 0xA9.
        if (letter >= 0x80)
            text += static_cast<char>(0xC0 | letter >> 6);
        text += static_cast<char>(letter >= 0x80 ? 0x80 | (letter & 0x3F) : letter);
    }
    return text;
}

/// A connection to the server, with a window that nobody sees, to which others speak.
class Connection {
public:
    Connection() = default;
    ~Connection() { xcb_disconnect(server_); }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    operator xcb_connection_t*() const { return server_; }
    bool IsOpen() const { return xcb_connection_has_error(server_) == 0; }
    xcb_atom_t GetAtom(std::string_view name) const {
        const Reply<xcb_intern_atom_reply_t> reply(xcb_intern_atom_reply(
            server_, xcb_intern_atom(server_, 0, static_cast<std::uint16_t>(name.size()), name.data()),
            nullptr));
        return reply ? reply->atom : xcb_atom_t{XCB_ATOM_NONE};
    }

private:
    // The window isn't mapped. Its property events tell Receiver that the next piece has arrived.
    xcb_window_t MakeWindow() const {
        if (!IsOpen())
            return 0;
        const xcb_window_t made = xcb_generate_id(server_);
        const xcb_screen_t* const screen = xcb_setup_roots_iterator(xcb_get_setup(server_)).data;
        const std::uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
        xcb_create_window(server_, 0, made, screen->root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                          XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
        return made;
    }

    // Must stay above the members below, because members are initialized in the order of
    // declaration and these use the connection.
    xcb_connection_t* const server_ = xcb_connect(nullptr, nullptr);

public:
    const xcb_window_t window = MakeWindow();
    const xcb_atom_t clipboard = GetAtom("CLIPBOARD");
    const xcb_atom_t utf8 = GetAtom("UTF8_STRING");
    const xcb_atom_t pieces = GetAtom("INCR"); ///< announces that a text comes in several
};

} // namespace

/// Hands out one text.
class VoXClipboard::Owner {
public:
    explicit Owner(std::string text) : text_(std::move(text)) {
        if (!server_.IsOpen())
            return;
        // This request has no reply. Asking for the owner afterwards shows whether the server has
        // accepted it.
        xcb_set_selection_owner(server_, server_.window, server_.clipboard, XCB_CURRENT_TIME);
        const Reply<xcb_get_selection_owner_reply_t> reply(xcb_get_selection_owner_reply(
            server_, xcb_get_selection_owner(server_, server_.clipboard), nullptr));
        hasClipboard_ = reply && reply->owner == server_.window;
        if (hasClipboard_)
            thread_.Start();
    }
    ~Owner() {
        // Wakes the thread, which then ends.
        xcb_client_message_event_t end{};
        end.response_type = XCB_CLIENT_MESSAGE;
        end.format = 8;
        end.window = server_.window;
        // With an empty event mask, the event goes to the client that created the window, which is
        // this connection. That ends the wait in Serve.
        xcb_send_event(server_, 0, server_.window, 0, reinterpret_cast<const char*>(&end));
        xcb_flush(server_);
    }

    bool HasClipboard() const { return hasClipboard_; }

private:
    /// A long text on its way to somebody, who takes away each piece before the next one comes.
    struct Transfer {
        const std::string* text;
        xcb_window_t window;
        xcb_atom_t property;
        xcb_atom_t type;
        std::size_t position = 0;
    };

    std::uint32_t Serve() {
        // Losing the clipboard doesn't end the loop while somebody is still fetching a long text.
        // Errors from the server arrive as events of kind 0 and match no branch.
        for (bool isOwner = true; isOwner || !transfers_.empty();) {
            const Event event(xcb_wait_for_event(server_));
            // Null means that the connection has failed. The destructor's message also gives up
            // transfers that are under way.
            if (!event || GetKind(event) == XCB_CLIENT_MESSAGE)
                break;
            if (GetKind(event) == XCB_SELECTION_CLEAR)
                isOwner = false;
            else if (GetKind(event) == XCB_SELECTION_REQUEST)
                Answer(As<xcb_selection_request_event_t>(event));
            else if (GetKind(event) == XCB_PROPERTY_NOTIFY)
                Continue(As<xcb_property_notify_event_t>(event));
            xcb_flush(server_);
        }
        return 0;
    }

    // Writes the data into a property of the window that asks, then sends the notice. The order
    // matters, because the other program reads the property when the notice arrives.
    void Answer(const xcb_selection_request_event_t& request) {
        xcb_selection_notify_event_t answer{};
        answer.response_type = XCB_SELECTION_NOTIFY;
        answer.time = request.time;
        answer.requestor = request.requestor;
        answer.selection = request.selection;
        answer.target = request.target;
        // Old programs may leave out the property. By convention, the target then names it.
        answer.property = request.property != XCB_ATOM_NONE ? request.property : request.target;
        if (request.target == targets_)
            xcb_change_property(server_, XCB_PROP_MODE_REPLACE, request.requestor, answer.property,
                                XCB_ATOM_ATOM, 32, static_cast<std::uint32_t>(kinds_.size()), kinds_.data());
        else if (std::ranges::find(kinds_, request.target) != kinds_.end())
            Send({request.target == XCB_ATOM_STRING ? &western_ : &text_, request.requestor, answer.property,
                  request.target});
        else
            answer.property = XCB_ATOM_NONE;
        xcb_send_event(server_, 0, request.requestor, 0, reinterpret_cast<const char*>(&answer));
    }

    void Send(Transfer transfer) {
        if (transfer.text->size() <= kPiece) {
            SendPiece(transfer);
            return;
        }
        // Must come before the announcement, or the deletion that asks for the first piece could
        // go unnoticed. The mask applies to this connection and leaves the other program's own
        // mask alone.
        const std::uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
        xcb_change_window_attributes(server_, transfer.window, XCB_CW_EVENT_MASK, &events);
        const auto size = static_cast<std::uint32_t>(transfer.text->size());
        xcb_change_property(server_, XCB_PROP_MODE_REPLACE, transfer.window, transfer.property,
                            server_.pieces, 32, 1, &size);
        transfers_.push_back(transfer);
    }

    // Writing a piece raises an event too, with the state XCB_PROPERTY_NEW_VALUE. Reacting to it
    // would overwrite the piece before it is read.
    void Continue(const xcb_property_notify_event_t& notice) {
        const auto transfer = std::ranges::find_if(transfers_, [&](const Transfer& each) {
            return each.window == notice.window && each.property == notice.atom;
        });
        // An empty piece ends the text.
        if (notice.state == XCB_PROPERTY_DELETE && transfer != transfers_.end() && SendPiece(*transfer) == 0)
            transfers_.erase(transfer);
    }

    // Returns the number of bytes sent. A text of 450,000 bytes gives 200,000, 200,000, 50,000 and
    // finally 0.
    std::size_t SendPiece(Transfer& transfer) {
        const std::size_t size = std::min(transfer.text->size() - transfer.position, kPiece);
        xcb_change_property(server_, XCB_PROP_MODE_REPLACE, transfer.window, transfer.property, transfer.type,
                            8, static_cast<std::uint32_t>(size), transfer.text->data() + transfer.position);
        transfer.position += size;
        return size;
    }

    const std::string text_, western_ = ToWestern(text_);
    const Connection server_{};
    const xcb_atom_t targets_ = server_.GetAtom("TARGETS");
    const std::array<xcb_atom_t, 6> kinds_ = {targets_,
                                              server_.utf8,
                                              server_.GetAtom("text/plain;charset=utf-8"),
                                              server_.GetAtom("text/plain"),
                                              server_.GetAtom("TEXT"),
                                              XCB_ATOM_STRING};
    std::vector<Transfer> transfers_;
    bool hasClipboard_ = false;
    // Comes last, so that it is destroyed first, while the connection and the texts that Serve
    // uses still exist.
    VoThread thread_{[this](VoThread&) { return Serve(); }};
};

VoXClipboard::VoXClipboard() = default;
VoXClipboard::~VoXClipboard() = default;

bool VoXClipboard::Offer(std::string text) {
    // The new owner claims the clipboard while the old one still exists. If that fails, owner_
    // stays as it was. Otherwise the assignment destroys the old one.
    auto owner = std::make_unique<Owner>(std::move(text));
    if (!owner->HasClipboard())
        return false;
    owner_ = std::move(owner);
    return true;
}

namespace {

/// Receives what another program offers. The window that asks stands still meanwhile.
class Receiver {
public:
    /// Nothing when it isn't offered as such a kind of text, or nobody answers.
    std::optional<std::string> Receive(xcb_atom_t kind) {
        if (!server_.IsOpen())
            return std::nullopt;
        xcb_convert_selection(server_, server_.window, server_.clipboard, kind, property_, XCB_CURRENT_TIME);
        // WaitFor doesn't send anything, so without this the request could stay in the buffer
        // until time runs out.
        xcb_flush(server_);
        const Event answer =
            WaitFor([](const Event& event) { return GetKind(event) == XCB_SELECTION_NOTIFY; });
        // Tells a refusal from silence. Receive() tries the second kind after a refusal, but not
        // after silence.
        isAnswered_ = answer != nullptr;
        if (!answer || As<xcb_selection_notify_event_t>(answer).property == XCB_ATOM_NONE)
            return std::nullopt;
        std::string text;
        // The type INCR announces pieces. What was read is then a size instead of text, so it is
        // cleared below. Reading it also deleted the property, which asks for the first piece.
        if (TakePiece(text) != server_.pieces)
            return text;
        text.clear();
        // `size` is the length before the piece. If the text hasn't grown, the piece was empty and
        // the text is complete.
        for (std::size_t size = 0; text.size() < kLongest; size = text.size()) {
            const auto isNext = [this](const Event& event) {
                return GetKind(event) == XCB_PROPERTY_NOTIFY &&
                       As<xcb_property_notify_event_t>(event).atom == property_ &&
                       As<xcb_property_notify_event_t>(event).state == XCB_PROPERTY_NEW_VALUE;
            };
            if (!WaitFor(isNext))
                return std::nullopt; // half a text is none
            TakePiece(text);
            if (text.size() == size)
                return text;
        }
        return std::nullopt;
    }

    std::optional<std::string> Receive() {
        if (const std::optional<std::string> text = Receive(server_.utf8); text || !isAnswered_)
            return text;
        const std::optional<std::string> western = Receive(XCB_ATOM_STRING);
        return western ? std::optional(FromWestern(*western)) : std::nullopt;
    }

private:
    using Clock = std::chrono::steady_clock;

    // Returns the first event that fits and drops those before it. A wait lasts up to a second,
    // but one that starts 2.5 seconds into kPatience ends after half a second.
    template <class Condition>
    Event WaitFor(Condition isWanted) const {
        constexpr std::chrono::seconds kSilence{1};
        const auto end = std::min(Clock::now() + kSilence, end_);
        for (auto now = Clock::now(); now < end && server_.IsOpen(); now = Clock::now()) {
            if (Event event{xcb_poll_for_event(server_)}) {
                if (isWanted(event))
                    return event;
                continue;
            }
            // Reached when the queue is empty. Events that XCB has already read wouldn't make the
            // descriptor readable again.
            pollfd input{.fd = xcb_get_file_descriptor(server_), .events = POLLIN, .revents = 0};
            // Rounds up, because a rest of 0.4 ms would otherwise become 0 and the loop would
            // spin.
            poll(&input, 1,
                 static_cast<int>(std::chrono::ceil<std::chrono::milliseconds>(end - now).count()));
        }
        return nullptr;
    }

    /// Adds it to the text, and answers its type.
    xcb_atom_t TakePiece(std::string& text) const {
        // The 1 deletes the property after reading, which asks the owner for the next piece. The
        // length counts units of four bytes, hence kLongest / 4.
        const Reply<xcb_get_property_reply_t> piece(xcb_get_property_reply(
            server_, xcb_get_property(server_, 1, server_.window, property_, XCB_ATOM_ANY, 0, kLongest / 4),
            nullptr));
        if (!piece)
            return XCB_ATOM_NONE;
        text.append(static_cast<const char*>(xcb_get_property_value(piece.get())),
                    static_cast<std::size_t>(xcb_get_property_value_length(piece.get())));
        return piece->type;
    }

    const Connection server_{};
    const xcb_atom_t property_ = server_.GetAtom("VO_CLIPBOARD");
    static constexpr std::chrono::seconds kPatience{3};
    const Clock::time_point end_ = Clock::now() + kPatience; ///< for the whole text, however it comes
    bool isAnswered_ = false;
};

} // namespace

std::optional<std::string> VoXClipboard::Take() {
    return Receiver().Receive();
}
