/*
 * A plus button that opens a small menu of the person's own bots, with a last row that leads to
 * setting up a new one. It keeps no state of its own: each row is a PopoverClose, so one press
 * both closes the menu and calls back. Adding a bot doesn't take it off the list here; that waits
 * for the owner to pass other `bots`.
 */
import { Plus } from 'lucide-react';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Popover,
  PopoverClose,
  PopoverContent,
  PopoverTrigger,
} from '#storybook/src/components/ui/popover.tsx';

/** A bot that the person made, and could bring along. */
export type YourBot = { id: string; name: string; job: string };

type AddBotButtonProps = {
  /**
   * May be empty: the menu then holds just the row for a new bot.
   */
  readonly bots: readonly YourBot[];
  /**
   * Gets the bot's id, which is also the seed of the face in its row.
   */
  readonly onAdd: (id: string) => void;
  readonly onSetup: () => void;
};

/**
 * Shared by the bots and the last row, so that they line up. The outline is drawn inwards, within
 * the row's own edge.
 */
const ROW =
  'focus-visible:-outline-offset-2 flex w-full items-center gap-2.5 rounded-md px-2 py-1.5 text-start text-note transition-colors hover:bg-accent';

/** Brings one of the person's bots along, or leads to a new one. */
export const AddBotButton = ({ bots, onAdd, onSetup }: AddBotButtonProps) => (
  <Popover>
    <PopoverTrigger
      render={<Button variant="ghost" size="icon-xs" className="-mb-1" label="Add a bot" />}
    >
      <Plus className="size-3.5" />
    </PopoverTrigger>
    <PopoverContent side="left" align="start" aria-label="Your bots" className="gap-0.5 p-1.5">
      {bots.map(({ id, name, job }) => (
        <PopoverClose
          key={id}
          data-agent-confirm={`Brings ${name} along, for everybody here`}
          onClick={() => onAdd(id)}
          className={ROW}
        >
          <BotAvatar seed={id} className="size-8" />
          <span className="grid min-w-0 grid-cols-1">
            <span dir="auto" className="truncate font-medium">
              {name}
            </span>
            <span dir="auto" className="truncate text-caption text-muted-foreground">
              {job}
            </span>
          </span>
        </PopoverClose>
      ))}
      <PopoverClose onClick={onSetup} className={ROW}>
        <span className="grid size-8 place-items-center">
          <Plus />
        </span>
        Set up a new bot
      </PopoverClose>
    </PopoverContent>
  </Popover>
);
