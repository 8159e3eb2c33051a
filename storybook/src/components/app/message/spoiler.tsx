import type { ReactNode } from 'react';
import { useKept } from '#storybook/src/hooks/use-kept.ts';

type SpoilerProps = {
  /** Where it stands in its text: shown once, it stays so. */
  place?: string | undefined;
  children?: ReactNode;
};

const BOX = 'rounded-xs transition-colors duration-200';

export function Spoiler({ place = '', children }: SpoilerProps) {
  const [shown, setShown] = useKept(`spoiler ${place}`, false);
  if (shown) {
    return (
      // Whoever has shown it by the keyboard goes on from here.
      <span tabIndex={-1} className={`${BOX} bg-accent-strong`}>
        {children}
      </span>
    );
  }

  const show = (event: { preventDefault(): void; stopPropagation(): void }) => {
    event.preventDefault();
    event.stopPropagation();
    setShown(true);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button can't break across lines
    <span
      role="button"
      tabIndex={0}
      aria-label="Spoiler, click to show"
      // What it hides may be a link, which isn't to be followed unseen.
      onClickCapture={show}
      onKeyDown={(event) => {
        if (event.key === 'Enter' || event.key === ' ') show(event);
      }}
      className={`${BOX} forced-color-adjust-none cursor-pointer select-none bg-foreground hover:bg-foreground/85 [&_*]:invisible`}
    >
      <span>{children}</span>
    </span>
  );
}
