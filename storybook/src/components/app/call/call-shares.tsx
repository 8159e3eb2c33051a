/*
 * Lists who is sharing their screen, with a button on each entry that hands the sharer's id to
 * `onWatch`. What is shown after that is up to the caller.
 */
import { Monitor } from 'lucide-react';
import { Button } from '#storybook/src/components/ui/button.tsx';

/** Somebody who shares their screen. */
export type CallShare = {
  /** The person's. */
  readonly id: string;
  readonly name: string;
  /**
   * Changes the words alone: "Preview" instead of "Watch", and no name. The press reports the id
   * in the same way.
   */
  readonly own: boolean;
};

type CallSharesProps = {
  readonly shares: readonly CallShare[];
  readonly onWatch: (id: string) => void;
};

/**
 * The comparison yields false for an empty list, which React leaves out; the bare length would
 * print a 0. Ids serve as keys, so a person may appear only once in `shares`.
 */
export const CallShares = ({ shares, onWatch }: CallSharesProps) =>
  shares.length > 0 && (
    <ul aria-label="Screen shares" className="flex shrink-0 flex-wrap gap-2 p-3">
      {shares.map(({ id, name, own }) => (
        <li
          key={id}
          className="flex h-9 min-w-0 max-w-full items-center gap-2.25 rounded-lg bg-accent-strong ps-3 pe-1 text-note"
        >
          <Monitor />
          <span className="truncate">
            {own ? (
              "You're sharing your screen"
            ) : (
              <>
                <span dir="auto" className="font-medium">
                  {name}
                </span>{' '}
                is sharing their screen
              </>
            )}
          </span>
          <Button
            variant="ghost"
            size="sm"
            aria-label={own ? 'Preview your screen share' : `Watch ${name}'s screen`}
            onClick={() => onWatch(id)}
            className="ms-1 bg-accent-strong"
          >
            {own ? 'Preview' : 'Watch'}
          </Button>
        </li>
      ))}
    </ul>
  );
