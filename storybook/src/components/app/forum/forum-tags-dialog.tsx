/*
 * Lets somebody edit the tag list of a forum and save it as a whole. The list on screen comes from
 * useEditedList, which is fed the given tags and told of additions and removals through putTag, so
 * nothing leaves the dialog before Save. Save sends that list, together with a name still in the
 * field, and closes the dialog once the promise resolves.
 */
import { Tag, X } from 'lucide-react';
import { type FormEvent, type MouseEvent, useRef, useState } from 'react';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { useEditedList } from '#storybook/src/hooks/use-edited-list.ts';

type ForumTagsDialogProps = {
  tags: readonly string[];
  /**
   * Counts the tags on the list; at this number the field and Add are disabled.
   */
  max: number;
  maxLength: number;
  /** Fails when nothing was saved, which is told elsewhere. */
  onSave: (tags: string[]) => Promise<unknown>;
  onClose: () => void;
};

export function ForumTagsDialog({
  tags: given,
  max,
  maxLength,
  onSave,
  onClose,
}: ForumTagsDialogProps) {
  const [tags, putTag] = useEditedList(given);
  const [name, setName] = useState('');
  const [pending, setPending] = useState(false);
  // Can turn true while a name is being typed, when new tags arrive through the props, so add and
  // save both check it again.
  const full = tags.length >= max;
  const input = useRef<HTMLInputElement>(null);

  const add = (event: FormEvent) => {
    event.preventDefault();
    // A name of spaces alone trims to nothing and adds no tag; the field is emptied either way.
    const tag = name.trim();
    if (tag && !full) putTag(tag, true);
    setName('');
    // For the next one: without a name, the button can't keep the focus.
    input.current?.focus();
  };
  // Focus goes to the next tag's button, else the previous one's, else the field. Removing "plans"
  // from plans, boats focuses the button of "boats".
  const remove = (tag: string, { currentTarget }: MouseEvent) => {
    const item = currentTarget.closest('li');
    const beside = item?.nextElementSibling ?? item?.previousElementSibling;
    // The button goes with its tag, and the focus would go with the button.
    (beside?.querySelector('button') ?? input.current)?.focus();
    // Comes after the focus has moved, while the neighbours can still be found from the pressed
    // button.
    putTag(tag, false);
  };
  // On success pending stays true, as the dialog is closing. On failure it is reset, and the edits
  // and the typed name are still there for another try.
  const save = async () => {
    setPending(true);
    // What still stands in the field is meant, too.
    const typed = name.trim();
    try {
      // The Set keeps a typed name from going out twice: boats, oars with "oars" typed stays
      // boats, oars. On a full list the typed name is left out.
      await onSave(typed && !full ? [...new Set([...tags, typed])] : tags);
      onClose();
    } catch {
      setPending(false);
    }
  };
  return (
    <Dialog open onOpenChange={closeUnless(pending, onClose)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Forum tags</DialogTitle>
          <DialogDescription>
            Posts pick up to a few of these, and everyone can filter by them. Up to {max}.
          </DialogDescription>
        </DialogHeader>
        <form onSubmit={add} className="flex gap-2">
          <Input
            ref={input}
            aria-label="New tag"
            placeholder="Add a tag"
            value={name}
            maxLength={maxLength}
            disabled={full || pending}
            onValueChange={setName}
          />
          <Button type="submit" variant="outline" disabled={full || pending || !name.trim()}>
            Add
          </Button>
        </form>
        {tags.length ? (
          <ul className="mt-4 flex flex-wrap gap-1.5">
            {tags.map((tag) => (
              <li key={tag}>
                <Badge variant="secondary" className="h-6 pe-0.5">
                  <span dir="auto">{tag}</span>
                  <Button
                    variant="ghost"
                    size="icon-xs"
                    aria-label={`Remove ${tag}`}
                    disabled={pending}
                    onClick={(event) => remove(tag, event)}
                    className="size-5"
                  >
                    <X />
                  </Button>
                </Badge>
              </li>
            ))}
          </ul>
        ) : (
          <p className="mt-4 flex items-center gap-2 text-muted-foreground text-note">
            <Tag />
            No tags yet.
          </p>
        )}
        <DialogFooter>
          <Button
            disabled={pending}
            data-agent-confirm="Changes the tags of this forum for everybody"
            onClick={save}
          >
            {pending && <Spinner />}
            Save
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
