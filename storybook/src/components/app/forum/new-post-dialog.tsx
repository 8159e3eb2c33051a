/*
 * Asks for the title, text and tags of a new forum post and hands them to onSubmit through
 * FormDialog, which runs the sending and closes after success. Title and text are reported to
 * onWrite as they change, so that the caller can keep them and pass them back as begun. What is
 * reported is the raw input; what is submitted is trimmed.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { FormDialog } from '#storybook/src/components/app/form-dialog.tsx';
import { TagPicker } from '#storybook/src/components/app/forum/tag-picker.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';

/**
 * Holds no tags: those picked aren't reported, and a dialog opened again starts without them.
 */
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
  /** Fails with words for the person. */
  onSubmit: (post: NewPost) => Promise<unknown>;
  onClose: () => void;
};

/**
 * One shared object for a dialog without a draft.
 */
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
  // begun is read on the first render alone; a later change of it doesn't touch what is being
  // written.
  const [title, setTitle] = useState(begun.title);
  const [text, setText] = useState(begun.text);
  const [picked, setPicked] = useState<string[]>([]);
  // A tag taken off the forum while the dialog is open is neither shown as picked nor sent.
  const chosen = picked.filter((tag) => tags.includes(tag));
  // Also decides whether the post is ready: a title or text of spaces alone trims to nothing and
  // keeps the button disabled.
  const post = { title: title.trim(), text: text.trim(), tags: chosen };
  // As an effect event it calls the latest onWrite without being a dependency, so a new callback
  // on each render doesn't trigger another report.
  const tell = useEffectEvent((written: Written) => onWrite?.(written));
  // Runs after mounting too, so the first report repeats what was begun.
  useEffect(() => tell({ title, text }), [title, text]);

  return (
    <FormDialog
      title="New post"
      description={`In ${forum}. Everyone can reply in the post's own thread.`}
      action="Post"
      ready={!!post.title && !!post.text}
      confirm={`Posts “${post.title}” in ${forum} as you`}
      className="max-w-140"
      onSubmit={() => onSubmit(post)}
      onClose={onClose}
    >
      {(sending) => (
        <>
          <Label className="grid grid-cols-1 w-full gap-1.5">
            Title
            <Input value={title} maxLength={maxTitle} readOnly={sending} onValueChange={setTitle} />
          </Label>
          <Label className="grid grid-cols-1 w-full gap-1.5">
            Message
            <Textarea
              value={text}
              maxLength={maxText}
              readOnly={sending}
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
        </>
      )}
    </FormDialog>
  );
}
