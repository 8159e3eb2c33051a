/*
 * Shows the first steps in a server, a short message once they are finished, and the bots that are
 * already there. Which steps appear depends on the callbacks the parent passes, and which count as
 * done depends on its `done` list; nothing here records progress. The same list of steps feeds
 * both the rows and the test for being finished, so the two can't disagree. The bots are shown
 * whether or not the steps are finished.
 */
import { AtSign, Bot, FolderKanban, UserPlus } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { type ReactNode, useState } from 'react';
import { ActionItems } from '#storybook/src/components/app/action-items.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { exit, glide } from '#storybook/src/lib/motion.ts';

export type WelcomeStep = 'invite' | 'bot' | 'project';

type Step = {
  step: WelcomeStep;
  icon: ReactNode;
  title: string;
  body: string;
  confirm?: string;
};

/**
 * The order here is the order on the screen. Each `step` is also the key under which
 * `ServerWelcome` looks up its callback, and the string looked for in `done`.
 */
const STEPS: readonly Step[] = [
  {
    step: 'invite',
    icon: <UserPlus />,
    title: 'Invite your friends',
    body: 'Send a link so they can join this server.',
    confirm: 'Makes a link that lets people in',
  },
  {
    step: 'bot',
    icon: <Bot />,
    title: 'Make a bot',
    body: 'Say what it should do. It joins your server and helps here.',
  },
  {
    step: 'project',
    icon: <FolderKanban />,
    title: 'Start a project',
    body: 'A goal, its tickets and a coordinator that starts the work.',
  },
];

/** Whether there is something to do, and all of it is done. */
export function welcomeFinished(
  offered: Readonly<Record<WelcomeStep, boolean>>,
  done: readonly string[],
): boolean {
  // Steps that aren't offered are left out first, so they can't hold up the end: with only
  // `invite` and `bot` offered, `done` of `['invite', 'bot']` is enough without `project`.
  const steps = STEPS.map(({ step }) => step).filter((step) => offered[step]);
  // `every` is true for an empty list, so without the length check a person who is offered nothing
  // would count as finished.
  return steps.length > 0 && steps.every((step) => done.includes(step));
}

type ServerWelcomeProps = {
  onInvite?: () => void;
  onTryBot?: () => void;
  onStartProject?: () => void;
  /** The steps that the person has done. */
  done?: readonly string[];
  bots?: readonly MemberLook[];
  onAsk?: (bot: MemberLook) => void;
};

/**
 * Typed as `never[]`, so one constant can be the default for both `done` and `bots`, and it stays
 * the same array from render to render.
 */
const NONE: readonly never[] = [];

/** The first steps in a new server, at the top of its first channel. */
export function ServerWelcome({
  onInvite,
  onTryBot,
  onStartProject,
  done = NONE,
  bots = NONE,
  onAsk,
}: ServerWelcomeProps) {
  // A missing callback means that the step isn't offered. `offered` must be built from the same
  // three callbacks, or the rows and `finished` would drift apart.
  const presses = { invite: onInvite, bot: onTryBot, project: onStartProject };
  const offered = { invite: !!onInvite, bot: !!onTryBot, project: !!onStartProject };
  const finished = welcomeFinished(offered, done);
  // Keeps the value of the first render, as no setter is taken. Someone who arrives with
  // everything done has true here and sees no message; someone who goes from false to true while
  // this is mounted sees it.
  const [wasFinished] = useState(finished);
  // `flatMap` filters and maps at once: an empty array drops the step, and the check narrows
  // `onClick` to a function.
  const actions = STEPS.flatMap(({ step, ...action }) => {
    const onClick = presses[step];
    return onClick ? [{ ...action, onClick, bot: step === 'bot', done: done.includes(step) }] : [];
  });

  // `AnimatePresence` stays rendered while its child goes, as otherwise the steps would vanish
  // without their exit animation. `initial={false}` keeps it from animating what is there at the
  // start.
  return (
    <div className="flex flex-col">
      <AnimatePresence initial={false}>
        {!finished && actions.length > 0 && (
          <motion.div
            key="steps"
            exit={{ height: 0, opacity: 0, transition: exit }}
            className="overflow-hidden"
          >
            <ActionItems actions={actions} />
          </motion.div>
        )}
      </AnimatePresence>
      {finished && !wasFinished && <AllSet />}
      {bots.length > 0 && <BotsHere bots={bots} onAsk={onAsk} />}
    </div>
  );
}

/** Said once, to those who have just done the last step. */
const AllSet = () => (
  <motion.p
    role="status"
    initial={{ opacity: 0 }}
    animate={{ opacity: 1 }}
    transition={{ ...glide, delay: 0.25 }}
    className="flex items-center gap-2 text-muted-foreground"
  >
    <svg
      viewBox="0 0 24 24"
      aria-hidden="true"
      className="size-4 fill-none stroke-2 stroke-success"
    >
      <motion.path
        d="m4 12 5 5L20 6"
        strokeLinecap="round"
        strokeLinejoin="round"
        initial={{ pathLength: 0 }}
        animate={{ pathLength: 1 }}
        transition={{ duration: 0.35, delay: 0.45 }}
      />
    </svg>
    Your server is set up.
  </motion.p>
);

type BotsHereProps = { bots: readonly MemberLook[]; onAsk?: (bot: MemberLook) => void };

function BotsHere({ bots, onAsk }: BotsHereProps) {
  // Without `onAsk` there is nothing to press, so the words explain typing @ instead.
  const [one, several] = onAsk
    ? ['A bot is here. Ask it something.', 'Bots are here. Pick one to ask.']
    : [
        'A bot is here. Type its name with @ to ask it.',
        'Bots are here. Type a name with @ to ask one.',
      ];
  // Rows come in one after the other: the third has index 2 and starts 0.08 seconds after the
  // first.
  return (
    <div className="mt-6 first:mt-0">
      <p className="text-muted-foreground text-read">{bots.length === 1 ? one : several}</p>
      <ul className="mt-2.5 flex flex-col items-start">
        {bots.map((bot, index) => (
          <motion.li
            key={bot.seed ?? bot.name}
            initial={{ opacity: 0, x: -6 }}
            animate={{ opacity: 1, x: 0 }}
            transition={{ ...glide, delay: index * 0.04 }}
          >
            <BotRow bot={bot} onAsk={onAsk} />
          </motion.li>
        ))}
      </ul>
    </div>
  );
}

const BOT_ROW = 'flex items-center gap-gap rounded-md py-1.5 pe-3 text-start';

function BotRow({ bot, onAsk }: { bot: MemberLook; onAsk?: (bot: MemberLook) => void }) {
  // Both kinds of row share this content and differ only in the note and in what wraps it.
  const row = (note: ReactNode) => (
    <>
      <MemberAvatar member={bot} className="size-8" />
      <span className="wrap-anywhere min-w-0">
        <b dir="auto" className="block font-medium">
          {bot.name}
        </b>
        <span className="text-muted-foreground text-note">{note}</span>
      </span>
    </>
  );
  // A plain `div` here keeps a row that does nothing out of the tab order.
  if (!onAsk) return <div className={BOT_ROW}>{row(`@${bot.name} to ask`)}</div>;
  return (
    <button
      type="button"
      onClick={() => onAsk(bot)}
      className={`group/bot ${BOT_ROW} transition-colors hover:bg-accent active:bg-accent-strong`}
    >
      {row(`Ask ${bot.name}`)}
      <AtSign className="text-muted-foreground opacity-0 transition-opacity group-hover/bot:opacity-100 group-focus-visible/bot:opacity-100" />
    </button>
  );
}
