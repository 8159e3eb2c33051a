/** The talk in which a bot is made or changed, with its draft beside it. */

import { X } from 'lucide-react';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { isWorking } from '#backend/records/bot-reply.ts';
import { MAX_TEXT } from '#common/limits.ts';
import { asCaller } from '#src/bot-screen/caller.ts';
import { screen } from '#src/bot-screen/screen.ts';
import { LeadingAway } from '#src/bots/leading-away.tsx';
import { draftChanges, keepDraftChanges, useDraftChanges } from '#src/bots/setup/draft-changes.ts';
import { greetBot } from '#src/bots/setup/greet-bot.ts';
import { type Greeted, setupFills, setupMade } from '#src/bots/setup/setup-fills.ts';
import { ChannelPane } from '#src/chat/panes/channel-pane.tsx';
import { WithRoom } from '#src/chat/panes/with-room.tsx';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { isPlain } from '#src/chat/sending/send-kind.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openChatDialog } from '#src/workspace/dialogs.tsx';
import { onPlaceOpened } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import { mayAskBots } from '#src/workspace/place-store.ts';
import { BotDraft } from '#storybook/src/components/app/bot-setup/bot-draft.tsx';
import { BotIdeas } from '#storybook/src/components/app/bot-setup/bot-ideas.tsx';
import { BotSetupDialog } from '#storybook/src/components/app/bot-setup/bot-setup-dialog.tsx';
import { saveText, valuesOf } from '#storybook/src/components/app/bot-setup/draft-values.ts';
import { ChannelIntro } from '#storybook/src/components/app/message/intros.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

type SetupDialogProps = {
  /** That of the chat with Setup. */
  dmId: string;
  /** The channel that it started from. */
  from: string;
  /** The name of the bot that is being changed. */
  editing?: string | undefined;
  onClose: () => void;
};

/** Setup fills the draft in its own name. */
const actAsSetup: typeof screen.act = (...call) =>
  asCaller({ bot: 'Setup' }, () => screen.act(...call));

/**
 * Asks the backend for the chat with Setup, then opens the dialog on it. `editing` goes into the
 * request only when it isn't empty, so the call for a new bot has no such key. A failed request
 * rejects to the caller, and no dialog opens.
 */
export async function setUpBot(channelId: string, editing?: string) {
  const { openRoom } = getPlace();
  const { dmId } = await rpc.bots.setup({ channelId, ...(editing && { editing }) });
  // Whoever has gone elsewhere meanwhile wants something else.
  if (getPlace().openRoom !== openRoom) return;
  openChatDialog(SetupDialog, { dmId, from: channelId, editing });
}

/**
 * `Setup` needs a room to read messages from and send to, so it is rendered through `WithRoom`,
 * with the room key built from `dmId`.
 */
const SetupDialog = (props: SetupDialogProps) => (
  <WithRoom room={`dm:${props.dmId}`} channelId={props.dmId}>
    {(room) => <Setup {...props} room={room} />}
  </WithRoom>
);

/**
 * The draft has two sources: `fills`, worked out from the messages, and `changes`, the person's
 * own edits kept under `dmId`. They stay apart until a message is sent, where `send` joins them.
 */
function Setup({ dmId, from, editing, onClose, room }: SetupDialogProps & { room: ChatRoom }) {
  const me = usePlace((place) => place.me);
  const asksBots = usePlace(mayAskBots);
  const { messages } = room;
  const fills = useMemo(() => setupFills(messages), [messages]);
  const changes = useDraftChanges(dmId);
  // The effect below subscribes once per mount, and the effect event lets it still call the newest
  // `onClose`. What `onPlaceOpened` returns serves as the cleanup.
  const close = useEffectEvent(onClose);
  useEffect(() => onPlaceOpened(() => close()), []);

  // Goes along with messages sent from here. Its `show` runs the whole opening again with the same
  // `from` and `editing`.
  const place = { label: 'to Setup', show: () => void succeeds(setUpBot(from, editing)) };
  const plain = (text: string) => room.send(text, [], undefined, place);
  /** Setup has to know of the person's changes before it does what they say: else it would undo them. */
  const send: ChatRoom['send'] = (text, ...further) => {
    // Read at the moment of sending, not taken from the `changes` of the last render.
    const unsaved = draftChanges(dmId);
    // With nothing changed, or a text that isn't plain, the message goes out as it is. Changes
    // that exist then stay kept for a later one.
    if (!Object.keys(unsaved).length || !isPlain(text)) return room.send(text, ...further);
    // Emptied before sending, so that the next message doesn't carry the same changes again.
    keepDraftChanges(dmId, {});
    // The person's changes are spread last and win: with 'Wren' filled in as the name and 'Moss'
    // typed over it, the text is made with 'Moss'.
    const saved = saveText({ ...valuesOf(fills), ...unsaved });
    const whole = `${saved}\n\n${text}`;
    // The blank line counts towards the limit: 10 characters of saved text and 5 typed ones make
    // 17.
    if (whole.length <= MAX_TEXT) return room.send(whole, ...further);
    // Too long for one message, they go as two, the changes first. This one isn't awaited: the
    // caller gets just the outcome of the person's own text.
    void plain(saved);
    return room.send(text, ...further);
  };
  const greet = (bot: Greeted) => {
    onClose();
    void greetBot(bot);
  };
  // Whoever may not ask bots gets a made bot without `onGreet`.
  const made = setupMade(messages, asksBots ? greet : undefined);
  // One reply that is still being worked on, anywhere in the chat, makes the draft busy.
  const busy = messages.some(({ kind, data }) => kind === 'bot' && isWorking(data));
  const title = editing ? `Change ${editing}` : 'Set up a bot';

  return (
    <BotSetupDialog
      editing={editing}
      onClose={onClose}
      draft={
        <BotDraft
          screen={screen}
          act={actAsSetup}
          fills={fills}
          changes={changes}
          onChanges={(next) => keepDraftChanges(dmId, next)}
          onSay={(text) => void plain(text)}
          busy={busy}
          made={made}
          className="flex-1"
        />
      }
    >
      {me && (
        <LeadingAway onLeave={onClose}>
          <ChannelPane
            me={me}
            room={{ ...room, send }}
            channel={{ _id: dmId, name: 'Setup' }}
            dm
            heading={<h2 className="min-w-0 flex-1 truncate font-semibold text-title">{title}</h2>}
            intro={
              <Intro
                {...{ title, from, editing }}
                showIdeas={!messages.some(({ kind }) => kind === 'text')}
                onPick={(idea) => void send(idea, [], undefined, place)}
              />
            }
            trailing={
              <Button variant="ghost" size="icon" label="Close" onClick={onClose}>
                <X />
              </Button>
            }
          />
        </LeadingAway>
      )}
    </BotSetupDialog>
  );
}

type IntroProps = {
  title: string;
  from: string;
  editing: string | undefined;
  showIdeas: boolean;
  onPick: (idea: string) => void;
};

function Intro({ title, from, editing, showIdeas, onPick }: IntroProps) {
  // Undefined while there is no server or when its channels don't include `from`; the text then
  // says 'this channel' instead of, say, '#boats'.
  const channel = usePlace(({ server }) => server?.channels.find(({ _id }) => _id === from)?.name);
  const place = channel === undefined ? 'this channel' : `#${channel}`;
  const description = editing
    ? 'Say what to change. Setup saves it straight away.'
    : `Say what the bot should do, in a line or two. Setup picks a name, tone and face, and adds it to ${place}. You can change any of it later.`;
  return (
    <ChannelIntro small title={title} description={description}>
      {!editing && <BotIdeas show={showIdeas} onPick={onPick} />}
    </ChannelIntro>
  );
}
