/*
 * Draws a bot's face as SVG from a seed, and turns it by mood. The seed is first looked up in the
 * store of chosen faces, which the avatar subscribes to, so a new choice redraws it wherever it
 * stands.
 */
import { createElement, useMemo, useSyncExternalStore } from 'react';
import { faceShapes } from '#storybook/src/lib/bot-face.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { botFaces } from '#storybook/src/lib/look/bot-faces.ts';
import type { BotMood } from '#storybook/src/lib/look/member-look.ts';

type BotAvatarProps = {
  /** As a rule the bot's id. */
  readonly seed: string;
  readonly mood?: BotMood | 'idle' | 'done' | undefined;
  /** Turns whatever the mood. */
  readonly live?: boolean | undefined;
  readonly className?: string | undefined;
};

/**
 * A mood that isn't listed here counts as work. Typed as plain strings so that `includes` takes
 * any mood.
 */
const RESTING: readonly string[] = ['idle', 'done', 'asleep'];

/** A bot's face, which turns while the bot is at work. */
export function BotAvatar({ seed, mood = 'idle', live = false, className }: BotAvatarProps) {
  // Without a choice the seed itself makes the face. The result is a string, compared by value, so
  // setting the same face again causes no redraw.
  const chosen = () => botFaces.get(seed) ?? seed;
  const face = useSyncExternalStore(botFaces.watch, chosen, chosen);
  const shapes = useMemo(() => faceShapes(face), [face]);
  const turns = 'motion-safe:animate-turn';
  // Work turns the face without a pause, with `live` or not. An idle face turns only with `live`,
  // and halts under `data-untouched`.
  const works = !RESTING.includes(mood);
  return (
    <span
      data-slot="bot-avatar"
      aria-hidden="true"
      className={cn(
        'inline-grid size-10 shrink-0 place-items-center',
        mood === 'asleep' && 'opacity-50',
        className,
      )}
    >
      <svg
        aria-hidden="true"
        viewBox="-12 -12 24 24"
        className={cn(
          'size-full',
          works && turns,
          // Each turn paints the window anew, all the time.
          !works && live && `${turns} in-data-untouched:[animation-play-state:paused]!`,
        )}
      >
        {shapes.map(({ kind, attributes }, index) =>
          createElement(kind, { key: index, ...attributes }),
        )}
      </svg>
    </span>
  );
}
