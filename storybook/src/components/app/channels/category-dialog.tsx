/*
 * Moves a channel between categories: a person picks a listed name, creates one by typing it, or
 * takes the channel out. The picker holds only the typed query and answers with a single string,
 * empty for no category. The dialog wraps the caller's onPick around that answer, runs it, and
 * closes once the run succeeded. Until then it stays open, with the error below the picker.
 */
import { Folder, FolderMinus, FolderPlus } from 'lucide-react';
import { useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandSeparator,
} from '#storybook/src/components/ui/command.tsx';
import {
  closeUnless,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';

/**
 * Counted in UTF-16 units, as slice does. The picker cuts the query before trimming it, so a
 * created name can't be longer.
 */
const MAX_NAME = 100;

type Picking = {
  /** Each once. */
  categories: readonly string[];
  /** The channel's own; empty for none. */
  current?: string;
  /** Empty takes the channel out of its category. Fails with words for the person. */
  onPick: (category: string) => unknown;
};

type CategoryDialogProps = Picking & { channel: string; onClose: () => void };

/**
 * Takes onPick out of the rest, so that the picker gets categories and current as they are but
 * reports to the wrapped onPick below.
 */
export function CategoryDialog({ channel, onPick, onClose, ...picking }: CategoryDialogProps) {
  const { busy, error, run } = useRun('Something went wrong.');
  return (
    <Dialog open onOpenChange={closeUnless(busy, onClose)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Move {channel} to a category</DialogTitle>
          <DialogDescription>Channels in a category are listed under its name.</DialogDescription>
        </DialogHeader>
        <CategoryPicker
          {...picking}
          maxLength={MAX_NAME}
          onPick={async (category) => {
            // The async wrapper turns a throw of a synchronous onPick into a rejection, so both
            // kinds of failure reach run the same way.
            if (await run(async () => onPick(category))) onClose();
          }}
        />
        <FormError>{error}</FormError>
      </DialogContent>
    </Dialog>
  );
}

type CategoryPickerProps = Picking & { maxLength: number };

export function CategoryPicker({ categories, current, maxLength, onPick }: CategoryPickerProps) {
  // Kept as typed, with its spaces: trimming here would swallow the space in the middle of "Team
  // news" while it is being typed.
  const [query, setQuery] = useState('');
  const typed = query.trim();
  const lower = typed.toLowerCase();
  // Case doesn't make a name new: with "News" in the list, "news" offers no create row, while
  // "new" does. Blank input isn't a name either.
  const isNew = !!typed && !categories.some((category) => category.toLowerCase() === lower);

  return (
    <Command
      query={query}
      onQueryChange={(next) => setQuery(next.slice(0, maxLength))}
      className="overflow-hidden rounded-lg border"
      data-agent-confirm="Moves this channel for everybody"
    >
      <CommandInput
        aria-label="Find or create a category"
        placeholder="Find or create a category"
        maxLength={maxLength}
      />
      <CommandList className="max-h-64">
        {categories.length > 0 && (
          <CommandGroup heading="Categories">
            {categories.map((category) => (
              <CommandItem
                key={category}
                value={category}
                checked={category === current}
                onSelect={() => onPick(category)}
              >
                <Folder className="text-muted-foreground" />
                <span dir="auto" className="truncate">
                  {category}
                </span>
              </CommandItem>
            ))}
          </CommandGroup>
        )}
        {(isNew || current) && <CommandSeparator />}
        {isNew && (
          <CommandItem value={`create ${typed}`} keywords={[query]} onSelect={() => onPick(typed)}>
            <FolderPlus className="text-muted-foreground" />
            <span dir="auto" className="truncate">
              Create “{typed}”
            </span>
          </CommandItem>
        )}
        {current && (
          <CommandItem value="no category" onSelect={() => onPick('')}>
            <FolderMinus className="text-muted-foreground" />
            <span dir="auto" className="truncate">
              Take it out of {current}
            </span>
          </CommandItem>
        )}
      </CommandList>
      {!isNew && <CommandEmpty>Type a name to make a category.</CommandEmpty>}
    </Command>
  );
}
