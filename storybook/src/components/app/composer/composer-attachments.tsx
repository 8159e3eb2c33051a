/*
 * Draws a card for a file that goes out with a message, and the row that holds such cards. The
 * card keeps no upload state of its own: the owner passes state, progress and error, and the
 * buttons only call back.
 */
import { FileText, Image, RotateCw, X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import {
  Attachment,
  AttachmentAction,
  AttachmentActions,
  AttachmentContent,
  AttachmentDescription,
  AttachmentGroup,
  AttachmentMedia,
  AttachmentTitle,
} from '#storybook/src/components/ui/attachment.tsx';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { Progress } from '#storybook/src/components/ui/progress.tsx';
import { bytes } from '#storybook/src/lib/file-size.ts';
import { styled } from '#storybook/src/lib/styled.tsx';

/** The files that go out with the message. */
export const ComposerAttachments = styled(AttachmentGroup, 'scroll-px-2 px-2 pt-2');

type ComposerAttachmentProps = {
  file: { name: string; type: string; size: number };
  state: 'uploading' | 'done' | 'error';
  /** The address of a picture of it. */
  preview?: string | undefined;
  /** The part that is sent, from 0 to 1. */
  progress?: number;
  /**
   * Takes the place of the size under the name, whatever `state` says.
   */
  error?: string | undefined;
  /**
   * The retry button needs both this and the state 'error'.
   */
  onRetry?: (() => void) | undefined;
  /**
   * Serves one button in all states: it cancels while uploading and removes otherwise, so the
   * owner has to tell the two apart.
   */
  onRemove: () => void;
};

export function ComposerAttachment({
  file: { name, type, size },
  state,
  preview,
  progress = 0,
  error,
  onRetry,
  onRemove,
}: ComposerAttachmentProps) {
  const card = useRef<HTMLDivElement>(null);
  // Runs when the error's text changes, so the same error given again doesn't scroll. With
  // 'nearest', a card that is already in full view stays where it is.
  useEffect(() => {
    // Behind many others, nobody would see why it doesn't go out.
    if (error) card.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [error]);
  const uploading = state === 'uploading';
  // Only seen without a preview: "image/png" gets the picture icon, and an empty type the file
  // icon.
  const Icon = type.startsWith('image/') ? Image : FileText;
  return (
    <Attachment ref={card} size="sm" state={state} className="w-54">
      <AttachmentMedia variant={preview ? 'image' : 'icon'}>
        {preview ? <Picture src={preview} alt="" /> : <Icon />}
      </AttachmentMedia>
      <AttachmentContent>
        <AttachmentTitle title={name}>{name}</AttachmentTitle>
        <AttachmentDescription title={error}>{error ?? bytes(size)}</AttachmentDescription>
        {uploading && (
          <Progress value={progress * 100} aria-label={`Uploading ${name}`} className="mt-0.5" />
        )}
      </AttachmentContent>
      <AttachmentActions>
        {state === 'error' && onRetry && (
          <AttachmentAction aria-label={`Retry ${name}`} title="Retry" onClick={onRetry}>
            <RotateCw />
          </AttachmentAction>
        )}
        <AttachmentAction
          aria-label={uploading ? `Cancel upload of ${name}` : `Remove ${name}`}
          title={uploading ? 'Cancel upload' : 'Remove'}
          onClick={onRemove}
        >
          <X />
        </AttachmentAction>
      </AttachmentActions>
    </Attachment>
  );
}
