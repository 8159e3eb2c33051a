/** What stands above the composer while something is out of the ordinary. */
import { Upload, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Reveal } from '#storybook/src/components/ui/reveal.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type ComposerBarProps = {
  open: boolean;
  /** A reply joins the top of the composer. */
  variant?: 'notice' | 'reply';
  children?: ReactNode;
};

/**
 * Shared by both variants; height, corners and background are left to each of them.
 */
const BAR = 'flex items-center gap-2 text-muted-foreground text-note';

/**
 * A notice keeps a gap below itself, while a reply has none, as it touches the composer. The
 * reply's fixed height `h-9` has to match the `-top-9` in the composer's `WITH_BAR`, whose ring
 * reaches up by just that much to go round both. Change one without the other and the edge no
 * longer fits the bar.
 */
export const ComposerBar = ({ open, variant = 'notice', children }: ComposerBarProps) => (
  <Reveal show={open}>
    <div
      data-slot="composer-bar"
      data-variant={variant}
      className={cn(variant === 'notice' && 'pb-1.5')}
    >
      <div
        className={cn(
          BAR,
          variant === 'reply'
            ? 'h-9 rounded-t-composer bg-muted ps-[calc(var(--face)+var(--gap))] pe-1.5'
            : 'min-h-9 flex-wrap rounded-lg bg-primary-soft px-3 py-1',
        )}
      >
        {children}
      </div>
    </div>
  </Reveal>
);

/**
 * The name is also the switch: undefined closes the bar, while an empty string would still open
 * it.
 */
type ComposerReplyBarProps = { name: string | undefined; onCancel: () => void };

export const ComposerReplyBar = ({ name, onCancel }: ComposerReplyBarProps) => (
  <ComposerBar open={name !== undefined} variant="reply">
    <span className="min-w-0 flex-1 truncate">
      Replying to{' '}
      <b dir="auto" className="font-medium text-foreground">
        {name}
      </b>
    </span>
    <Button variant="ghost" size="icon-xs" label="Cancel reply" onClick={onCancel}>
      <X />
    </Button>
  </ComposerBar>
);

/**
 * `onJump` doesn't close the bar; it stays until the owner sets `open` to false.
 */
type ComposerOlderBarProps = { open: boolean; onJump: () => void };

export const ComposerOlderBar = ({ open, onJump }: ComposerOlderBarProps) => (
  <ComposerBar open={open}>
    <span className="wrap-anywhere min-w-0 flex-1">You're viewing older messages</span>
    <Button variant="link" size="xs" onClick={onJump}>
      Jump to present
    </Button>
  </ComposerBar>
);

/**
 * `open` changes only the opacity and `aria-hidden`. The overlay stays mounted, so it can fade
 * both ways, and it takes no pointer events, so drags and drops reach the pane beneath.
 */
type ComposerDropOverlayProps = { open: boolean; title: string; description?: string };

/** Lies over the pane while files are dragged there. */
export const ComposerDropOverlay = ({ open, title, description }: ComposerDropOverlayProps) => (
  <div
    aria-hidden={!open}
    className={cn(
      'pointer-events-none absolute inset-2 z-10 grid select-none place-content-center justify-items-center gap-1 rounded-lg border-2 border-primary-line border-dashed bg-background/90 text-center transition-opacity duration-150',
      !open && 'opacity-0',
    )}
  >
    <Upload className="mb-2 size-6 text-primary" />
    <p className="wrap-anywhere font-semibold text-title">{title}</p>
    {description && <p className="text-muted-foreground text-note">{description}</p>}
  </div>
);
