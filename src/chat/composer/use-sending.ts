import { useEffect, useRef, useState } from 'react';
import { botSessionFrom, lacksJob } from '#common/texts/bot-draft.ts';
import { MAX_BYTES, toSent, type Upload } from '#src/chat/composer/create-uploads.ts';
import { uploads } from '#src/chat/composer/uploads.ts';
import type { SentFile } from '#src/chat/sending/create-send.ts';
import { isPlain } from '#src/chat/sending/send-kind.ts';
import { getDraft, getUnsent, saveDraft, saveUnsent } from '#src/drafts/drafts.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import { toast } from '#storybook/src/lib/toast.ts';

export type SendingActions = {
  /** False once the person has signed out. */
  isCurrent: () => boolean;
  /** Resolves when the room has taken it. */
  onSend: (text: string, files: SentFile[], replyTo?: string) => Promise<unknown>;
  /** Starts a bot from its text. */
  onMeet: (text: string) => Promise<unknown>;
  /** It is out: the log goes to its end, and the reply is done with. */
  onSent: (replyTo?: string) => void;
};

type SendingOptions = {
  channelId: string;
  maxLength: number;
  /** The room is already sending something that isn't a plain message. */
  pending: boolean;
  /** Always asked for its newest. */
  act: SendingActions;
  onPoll: () => void;
};

/** Where a command is on its way from this page. */
const underWay = new Set<string>();

/** Sends what stands in a composer, and gives back what couldn't be sent. */
export function useSending({ channelId, maxLength, pending, act, onPoll }: SendingOptions) {
  const [busy, setBusy] = useState(false);
  // A press that comes before the next drawing has to know as well.
  const running = useRef(false);
  const startingBot = useRef(false);
  useEffect(() => {
    const { command } = getUnsent(channelId);
    if (command === undefined || underWay.has(channelId)) return;
    // The page ended before anybody knew how it fares.
    saveUnsent(channelId, { command: undefined });
    giveBack(channelId, command, wordsFor(undefined));
  }, [channelId]);

  async function run(task: () => Promise<unknown>, waits = true): Promise<boolean | undefined> {
    running.current = true;
    setBusy(waits);
    try {
      await task();
      return act.isCurrent() || undefined;
    } finally {
      running.current = false;
      setBusy(false);
    }
  }

  const isBlocked = () => pending || running.current || !act.isCurrent();
  const files = () => uploads.of(channelId);
  const isUploading = () => files().some(({ state }) => state === 'uploading');
  const readyFiles = () => files().filter(({ state }) => state === 'done');
  /** There are some that go out with the next message. */
  const waitingFiles = () => files().some(({ state }) => state !== 'error');

  /** Sends a text that isn't the composer's, as the buttons of a bot's reply do. */
  async function say(text: string) {
    const words = text.trim();
    if (!words || lacksJob(words) || isBlocked()) return;
    try {
      if (await run(() => act.onSend(words, []))) act.onSent();
    } catch (error) {
      if (act.isCurrent()) tellFailure(error);
    }
  }

  /** `rest` is what stays in the composer. */
  async function send(draft: string, replyTo?: string, rest = '') {
    const text = draft.trim();
    const ready = readyFiles();
    if (isBlocked() || isUploading()) return;
    if (!ready.length && (!text || lacksJob(text))) return;
    if (text.length > maxLength) {
      toast.error(`Messages here are up to ${maxLength} characters`);
      return;
    }
    if (!ready.length && /^\/poll$/i.test(text)) {
      saveDraft(channelId, rest);
      onPoll();
      return;
    }

    const plain = !ready.length && isPlain(text);
    const command = !ready.length && !plain;
    const sent = new Set(leaving(files()).map(({ id }) => id));
    const post = () => act.onSend(text, ready.map(toSent), replyTo);
    const finish = () => {
      if (!command) {
        takeOut(channelId, draft);
        uploads.remove(channelId, sent);
      }
      act.onSent(replyTo);
    };
    // Its row tells how it fares. That row, the empty field and the end of the log show as one.
    const postPlain = () => {
      const posted = post();
      finish();
      return posted;
    };
    try {
      if (plain) await run(postPlain, false);
      else if (await run(command ? () => asCommand(channelId, draft, rest, post) : post)) finish();
    } catch (error) {
      if (!act.isCurrent()) return;
      if (ready.length) tellFailure(error);
      else giveBack(channelId, draft, wordsFor(error));
    }
  }

  /** Messages go on meanwhile. */
  async function startBot(draft: string, rest = '') {
    if (startingBot.current || waitingFiles()) return;
    startingBot.current = true;
    try {
      await asCommand(channelId, draft, rest, () => act.onMeet(draft));
    } catch (error) {
      const reason = error instanceof Error && error.message;
      if (act.isCurrent()) giveBack(channelId, draft, reason || "Couldn't start the bot");
    } finally {
      startingBot.current = false;
    }
  }

  return {
    busy: busy || pending,
    say,
    /** What Enter does. */
    submit: (draft: string, replyTo?: string) =>
      botSessionFrom(draft) && !waitingFiles() ? startBot(draft) : send(draft, replyTo),
    send,
    startBot,
  };
}

/** A command leaves the composer at once. It is kept until it is through: the program may end before. */
async function asCommand(
  channelId: string,
  draft: string,
  rest: string,
  run: () => Promise<unknown>,
) {
  saveDraft(channelId, rest);
  saveUnsent(channelId, { command: draft });
  underWay.add(channelId);
  try {
    await run();
  } finally {
    underWay.delete(channelId);
    saveUnsent(channelId, { command: undefined });
  }
}

/** What goes with the message. One that can be tried again stays, with its reason. */
const leaving = (all: readonly Upload[]) =>
  all.filter(({ state, file }) => state === 'done' || file.size > MAX_BYTES);

const wordsFor = (error: unknown) => sayError(error, "Couldn't send.", 'send again');

const tellFailure = (error: unknown) => toast.error(wordsFor(error));

/** The words that are out leave the draft; what was typed behind them meanwhile stays. */
function takeOut(channelId: string, sent: string) {
  const now = getDraft(channelId);
  if (now.startsWith(sent)) saveDraft(channelId, now.slice(sent.length).trimStart());
}

/**
 * Takes out what stands in the composer though its message is there: the page ended before the answer
 * came, and it would go out once more.
 */
export function takeOutArrived(channelId: string, lines: readonly ChatLine[]) {
  const files = uploads.of(channelId).filter(({ state }) => state === 'done');
  if (!files.length) return;
  for (const { files: sent = [], text, replyTo } of lines) {
    const arrived = files.filter(({ key }) => sent.some(({ url }) => url.includes(placeOf(key))));
    if (!arrived.length) continue;
    uploads.remove(channelId, new Set(arrived.map(({ id }) => id)));
    takeOut(channelId, text);
    if (getUnsent(channelId).replyTo?.id === replyTo?.id) {
      saveUnsent(channelId, { replyTo: undefined });
    }
  }
}

/** Where a file is stored, without its name, which an address may write in another way. */
const placeOf = (key: string) => key.slice(0, key.indexOf('/') + 1);

/** A command's text returns to where it was written. Where something new stands, the notice has it. */
function giveBack(channelId: string, draft: string, message: string) {
  if (!getDraft(channelId)) {
    saveDraft(channelId, draft);
    toast.error(message);
    return;
  }
  toast.error(message, {
    action: {
      label: 'Put it back',
      onClick: () => saveDraft(channelId, [draft.trim(), getDraft(channelId)].join('\n')),
    },
  });
}
