import { AnimatePresence, motion } from 'motion/react';
import type { ReactNode } from 'react';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { exit, glide, snap } from '#storybook/src/lib/motion.ts';

const MAX_FACES = 4;
const HEIGHT_PX = 22;
/** To the composer below. */
const SPACE_PX = 6;
const FACE_PX = 20;
const GONE = { height: 0, marginBottom: 0, opacity: 0 };
/** Where the faces of messages stand. */
const MARGIN_PX = 40;

/** Beside each other, or over each other: the words keep the edge that all text has. */
const gapOf = (faces: number) => (MARGIN_PX - faces * FACE_PX) / (faces - 1);

/** Who is typing, in a line that is there only while somebody is. */
export const TypingLine = ({ who }: { who: readonly MemberLook[] }) => (
  <div role="status" aria-live="polite">
    <AnimatePresence initial={false}>
      {who.length > 0 && (
        <motion.div
          key="line"
          initial={GONE}
          animate={{ height: HEIGHT_PX, marginBottom: SPACE_PX, opacity: 1, transition: glide }}
          exit={{ ...GONE, transition: exit }}
          // Faces rise above the line while they bob.
          className="flex items-center gap-gap overflow-clip text-muted-foreground text-note [overflow-clip-margin:2px]"
        >
          <span className="flex w-face shrink-0 justify-end">
            <AnimatePresence initial={false}>
              {who.slice(0, MAX_FACES).map((typer, index, { length }) => (
                <motion.span
                  key={typer.seed ?? typer.id ?? typer.name}
                  layout="position"
                  initial={{ scale: 0.6, opacity: 0 }}
                  animate={{ scale: 1, opacity: 1 }}
                  exit={{ scale: 0.6, opacity: 0 }}
                  transition={snap}
                  style={{ marginInlineStart: index && gapOf(length) }}
                  className="flex"
                >
                  <Face typer={typer} index={index} />
                </motion.span>
              ))}
            </AnimatePresence>
          </span>
          <span className="truncate">{typingText(who.map(({ name }) => name))}</span>
        </motion.div>
      )}
    </AnimatePresence>
  </div>
);

const FACE = 'size-5 rounded-full bg-ground ring-1 ring-ground';

/** People bob, one after the other. A bot thinks, which its own face shows. */
function Face({ typer, index }: { typer: MemberLook; index: number }) {
  const { online: _, ...look } = typer;
  if (typer.bot) {
    return <MemberAvatar member={{ ...look, mood: 'thinking' }} live className={FACE} />;
  }
  return (
    <motion.span
      className="flex"
      animate={{ y: [0, -2, 0] }}
      transition={{ duration: 0.6, repeat: Infinity, repeatDelay: 0.6, delay: index * 0.15 }}
    >
      <MemberAvatar member={look} className={FACE} />
    </motion.span>
  );
}

/** "Ann, Bob and 3 others are typing", with the names standing out. */
export function typingText(names: readonly string[]): ReactNode {
  const [first, second, third] = names;
  if (names.length === 1) {
    return (
      <>
        <Name>{first}</Name> is typing
      </>
    );
  }
  if (names.length === 2) {
    return (
      <>
        <Name>{first}</Name> and <Name>{second}</Name> are typing
      </>
    );
  }
  const others = names.length === 3 ? <Name>{third}</Name> : `${names.length - 2} others`;
  return (
    <>
      <Name>{first}</Name>, <Name>{second}</Name> and {others} are typing
    </>
  );
}

const Name = ({ children }: { children: string | undefined }) => (
  <b dir="auto" className="font-medium text-foreground">
    {children}
  </b>
);
