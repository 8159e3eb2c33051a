/** A conversation of 10,000 messages, scrolled and written in, beside plain rows of the same text. */
import { useState } from 'react';
import type { ReplyPart } from '#backend/records/bot-reply.ts';
import type { Bench, Figure } from '#bench/figure.ts';
import { nextFrame, onTime, painted, placeLive } from '#bench/frames.ts';
import { ChannelPane } from '#src/chat/panes/channel-pane.tsx';
import type { RoomMessage } from '#src/chat/room/room-message.ts';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { botMessage, messageRecord, personRecord } from '#src/chat/testing/records.ts';

const MESSAGES = 10_000;
const FRAMES = 600;
const LETTERS = 100;
const CHANNEL = { _id: 'c', name: 'general' };
const SIZE = { width: 900, height: 700 };

const WORDS = ['The band saw is **back**.', 'Who has the router?', 'It hangs in `cupboard B`.'];
/**
 * Number 8 takes the third sentence and one 'Mind the dust.'. The tail grows from none to six, so
 * the rows differ in length.
 */
const words = (index: number) =>
  `${index} ${WORDS[index % 3]} ${'Mind the dust. '.repeat(index % 7)}`;
const messages: readonly RoomMessage[] = Array.from({ length: MESSAGES }, (_, index) =>
  messageRecord(`m${index}`, {
    author_id: `p${index % 5}`,
    author_name: `Person ${index % 5}`,
    text: words(index),
    created_at: index * 60_000,
  }),
);
const me = {
  ...personRecord('ann'),
  ...{ isGuest: false, dmPublic: false, needsEmail: false },
};
const CODE = `Some **words** and \`code\`.\n\n\`\`\`js\nconst a = 1;\nfunction b() {\n  return a;\n}\n\`\`\`\n\n`;
/**
 * CODE has 81 characters, so a hundred of them are just enough to cut 8,000 from.
 */
const REPLY = CODE.repeat(100).slice(0, 8_000);

/** Everything of a room that a still conversation asks for. */
const room = {
  name: 'server',
  lifecycle: null,
  ...{ loaded: true, done: true, latest: true, failed: false, sending: false },
  ...{ unreadFrom: null, typing: [], bots: [], botIdentities: [], catchUp: undefined },
  sendCurrent: () => true,
  notifyTyping() {},
  // The bench wants them all.
  forgetOlder() {},
} as unknown as ChatRoom;

/**
 * The bench's handle on the state inside React: the list last rendered, and the setter that
 * replaces it.
 */
type Shown = { messages: readonly RoomMessage[]; set: (next: readonly RoomMessage[]) => void };

function Conversation({ shown }: { shown: Shown }) {
  const [all, set] = useState(shown.messages);
  // Each render hands its list and setter out to the bench. Two changes made without a render
  // between them would start from the same list, and the second would undo the first.
  Object.assign(shown, { messages: all, set });
  // Puts the message at the end at once, marked as sending, with no server behind it. The list
  // grows by one, so the ids differ: the first after 10,000 messages is s10000.
  const send: ChatRoom['send'] = async (text) =>
    set([...all, { ...messageRecord(`s${all.length}`, { text }), outgoing: 'sending' }]);
  return <ChannelPane me={me} room={{ ...room, messages: all, send }} channel={CHANNEL} />;
}

/** With the first `rows` messages, where not all are wanted. */
export function openConversation(rows = MESSAGES) {
  const { container, draw, remove } = placeLive();
  // `set` does nothing until the first render replaces it.
  const shown: Shown = { messages: messages.slice(0, rows), set() {} };
  draw(
    <div style={{ ...SIZE, display: 'flex', flexDirection: 'column' }}>
      <Conversation shown={shown} />
    </div>,
  );
  // Runs straight after the draw and throws if the element isn't there, so a changed role ends the
  // bench instead of giving a false time.
  const find = (selector: string) => {
    const found = container.querySelector<HTMLElement>(selector);
    if (!found) throw new Error(`No ${selector}`);
    return found;
  };
  return {
    log: find('[role=log]'),
    field: find('[role=textbox]'),
    /** Another one as soon as a row has come. */
    last: () => [...container.querySelectorAll('[data-message]')].at(-1),
    remove,
    /** Puts a message at the end, or in place of the one there with the same id. */
    put(message: RoomMessage) {
      // A streamed reply comes again and again under one id. The first time it is added, and later
      // it replaces itself, so the list stays at 10,001.
      const all = shown.messages;
      shown.set([...(all.at(-1)?.id === message.id ? all.slice(0, -1) : all), message]);
    },
  };
}

function PlainConversation() {
  const [sent, setSent] = useState<string[]>([]);
  const [draft, setDraft] = useState('');
  return (
    <>
      <div role="log" style={{ ...SIZE, overflowY: 'auto' }}>
        {[...messages.slice(0, 1_500).map(({ text }) => text), ...sent].map((text, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: it only grows
          <p key={index} style={{ paddingBlock: 12 }}>
            {text}
          </p>
        ))}
      </div>
      <textarea
        value={draft}
        onChange={({ target }) => setDraft(target.value)}
        onKeyDown={() => {
          // Whatever key goes down sends the draft. That works here because execCommand writes
          // letters without a keydown event, so just the Enter from `write` gets this far.
          setSent([...sent, draft]);
          setDraft('');
        }}
      />
    </>
  );
}

function openPlain() {
  const { container, draw, remove } = placeLive();
  draw(<PlainConversation />);
  // Relies on the log being the first element drawn and the field the last.
  const log = container.firstElementChild as HTMLElement;
  const field = container.lastElementChild as HTMLElement;
  return { log, field, last: () => log.lastElementChild, remove };
}

async function scroll(log: Element) {
  // Starts in the middle, so that there is room both ways, and lets a frame pass so that the jump
  // itself isn't counted. In 200 frames the log goes 6,000 pixels up and the same way down.
  log.scrollTop = log.scrollHeight / 2;
  await nextFrame();
  return onTime(FRAMES, (frame) => {
    log.scrollTop += frame % 200 < 100 ? -60 : 60;
  });
}

async function scrolling(): Promise<Figure> {
  const ours = openConversation();
  await settled();
  const count = await scroll(ours.log);
  ours.remove();
  const plain = openPlain();
  const bare = await scroll(plain.log);
  plain.remove();
  return { name: 'frames of 100 on time, the wheel turned', unit: 'count', ours: count, bare };
}

/** A streamed reply grows by a piece in every third frame. */
async function streaming(): Promise<Figure> {
  const { put, remove } = openConversation();
  await settled();
  const pieces = 200;
  const ours = await onTime(pieces * 3, (frame) => {
    // Of three frames, two bring no text and show whether the page has caught up.
    if (frame % 3) return;
    // Each piece adds 40 characters: at frame 297 the text is 4,000 long. The reply is sent whole
    // each time, not just its new end.
    const text = REPLY.slice(0, (REPLY.length * (frame / 3 + 1)) / pieces);
    const parts: ReplyPart[] = [{ type: 'text', text }];
    // One minute after the last message, so that the reply is also the latest by its time.
    put(botMessage('reply', { status: 'streaming', parts }, { created_at: MESSAGES * 60_000 }));
  });
  remove();
  const plain = placeLive();
  const bare = await onTime(pieces * 3, (frame) => {
    if (frame % 3) return;
    plain.draw(<p>{REPLY.slice(0, (REPLY.length * (frame / 3 + 1)) / pieces)}</p>);
  });
  plain.remove();
  return { name: 'frames of 100 on time, a reply written in code', unit: 'count', ours, bare };
}

/**
 * Half a second for the work that opening leaves behind, before anything is measured.
 */
const settled = () => new Promise((done) => setTimeout(done, 500));

type Written = {
  field: HTMLElement;
  log: Element;
  last: () => Element | null | undefined;
  remove: () => void;
};

/** What all but the slowest letters take, and the way from Enter to a row that shows. */
async function write({ field, log, last, remove }: Written) {
  await settled();
  field.focus();
  const letters: number[] = [];
  const sent: number[] = [];
  for (let letter = 0; letter < LETTERS; letter++) {
    await nextFrame();
    const begun = performance.now();
    document.execCommand('insertText', false, 'a');
    // React renders in a microtask, and asking for the box then forces the layout, so the time
    // holds both.
    await Promise.resolve();
    log.getBoundingClientRect();
    letters.push(performance.now() - begun);
    // Letters 9, 19 and so on to 99 are followed by Enter, which makes ten messages of ten
    // letters.
    if (letter % 10 !== 9) continue;

    await nextFrame();
    const before = last();
    const pressed = performance.now();
    field.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }),
    );
    // Looks after each paint whether another element has become the last row. It gives up after
    // five seconds, so a message that doesn't appear can't hold the bench forever.
    do {
      if (performance.now() - pressed > 5_000) throw new Error('Nothing was sent');
      await painted();
    } while (last() === before);
    sent.push(performance.now() - pressed);
  }
  remove();
  // For 100 letters this is index 95, but for the ten rows it is index 9, the slowest of them.
  const slow = (times: number[]) =>
    times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)] ?? 0;
  return { letter: slow(letters), row: slow(sent) };
}

async function writing(): Promise<Figure[]> {
  const ours = await write(openConversation());
  const bare = await write(openPlain());
  return [
    { name: 'write a letter, 95 of 100', unit: 'ms', ours: ours.letter, bare: bare.letter },
    { name: 'from Enter to the painted row', unit: 'ms', ours: ours.row, bare: bare.row },
  ];
}

const bench: Bench = async () => {
  // One after the other, because measurements that ran together would take each other's frames.
  return [await scrolling(), await streaming(), ...(await writing())];
};

export default bench;
