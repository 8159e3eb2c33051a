import { type FormEvent, useEffect, useEffectEvent, useState } from 'react';
import { TagPicker } from '#storybook/src/components/app/forum/tag-picker.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';

type Written = { title: string; text: string };

export type NewPost = Written & { tags: string[] };

type NewPostDialogProps = {
  /** The forum's name as it shows. */
  forum: string;
  tags: readonly string[];
  maxTags: number;
  maxTitle: number;
  maxText: number;
  /** What was begun before. */
  begun?: Written | undefined;
  onWrite?: ((written: Written) => void) | undefined;
  /** Fails when no post was made, which is told elsewhere. */
  onSubmit: (post: NewPost) => Promise<unknown>;
  onClose: () => void;
};

const NOTHING: Written = { title: '', text: '' };

export function NewPostDialog({
  forum,
  tags,
  maxTags,
  maxTitle,
  maxText,
  begun = NOTHING,
  onWrite,
  onSubmit,
  onClose,
}: NewPostDialogProps) {
  const [title, setTitle] = useState(begun.title);
  const [text, setText] = useState(begun.text);
  const [picked, setPicked] = useState<string[]>([]);
  const [pending, setPending] = useState(false);
  const chosen = picked.filter((tag) => tags.includes(tag));
  const post = { title: title.trim(), text: text.trim(), tags: chosen };
  const tell = useEffectEvent((written: Written) => onWrite?.(written));
  useEffect(() => tell({ title, text }), [title, text]);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!post.title || !post.text || pending) return;
    setPending(true);
    try {
      await onSubmit(post);
      onClose();
    } catch {
      // What was written stays for another try.
      setPending(false);
    }
  };
  return (
    <Dialog open onOpenChange={closeUnless(pending, onClose)}>
      <DialogContent className="max-w-140">
        <form onSubmit={submit}>
          <DialogHeader>
            <DialogTitle>New post</DialogTitle>
            <DialogDescription>
              In {forum}. Everyone can reply in the post's own thread.
            </DialogDescription>
          </DialogHeader>
          <div className="grid grid-cols-1 gap-4">
            <Label className="grid grid-cols-1 w-full gap-1.5">
              Title
              <Input value={title} maxLength={maxTitle} onValueChange={setTitle} />
            </Label>
            <Label className="grid grid-cols-1 w-full gap-1.5">
              Message
              <Textarea
                value={text}
                maxLength={maxText}
                onValueChange={setText}
                // Five rows at first, and more as the text grows.
                className="max-h-60 min-h-28"
              />
            </Label>
            {tags.length > 0 && (
              <div className="grid grid-cols-1 gap-1.5">
                <span className="font-medium text-note">Tags</span>
                <TagPicker
                  tags={tags}
                  value={chosen}
                  onChange={setPicked}
                  max={maxTags}
                  label="Tags"
                />
                <p className="text-muted-foreground text-note">Up to {maxTags}.</p>
              </div>
            )}
          </div>
          <DialogFooter>
            <DialogCancel disabled={pending} />
            <Button
              type="submit"
              data-agent-confirm={`Posts “${post.title}” in ${forum} as you`}
              disabled={!post.title || !post.text || pending}
            >
              {pending && <Spinner />}
              Post
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
