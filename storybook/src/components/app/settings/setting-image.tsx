/*
 * Draws a settings row for a picture: a preview, the texts, a button to remove it and one to
 * choose a file. The preview comes from the url prop alone, so a chosen file shows only once the
 * caller passes its new address. While a send is pending, both buttons are disabled.
 */
import { ImageIcon } from 'lucide-react';
import { useId, useState } from 'react';
import { FileButton } from '#storybook/src/components/app/file-button.tsx';
import { LANDED, type SettingTexts } from '#storybook/src/components/app/settings/setting-row.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { LABEL } from '#storybook/src/components/ui/label.tsx';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { IMAGE_TYPES } from '#storybook/src/lib/image-types.ts';

type SettingImageProps = SettingTexts & {
  /** The address of the picture, or nothing. */
  readonly url: string | null | undefined;
  readonly wide?: boolean | undefined;
  readonly onPick: (file: File) => unknown;
  readonly onRemove: () => unknown;
};

export function SettingImage({
  label,
  hint,
  url,
  wide = false,
  onPick,
  onRemove,
}: SettingImageProps) {
  // This row lays itself out without SettingRow, so it has to tie the group to its label and hint
  // itself.
  const [labelId, hintId] = [useId(), useId()];
  const [sending, setSending] = useState(false);
  // No url gives 'Upload', a url gives 'Change', and a send gives 'Uploading' in both cases.
  // Joined with the label it names the button, as in 'Change Logo' for a label of 'Logo'.
  const change = sending ? 'Uploading' : url ? 'Change' : 'Upload';

  // Gets the first file of a selection; an empty selection never arrives here, and further files
  // are ignored.
  async function pick(file: File) {
    setSending(true);
    try {
      // A plain result goes on at once, a promise is waited for. The caller therefore has to
      // return the promise of its upload, or the buttons come back before it is done.
      await onPick(file);
    } finally {
      // Runs after a failure too, or a rejected upload would leave both buttons disabled.
      setSending(false);
    }
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out in a row with its legend
    <div
      role="group"
      aria-labelledby={labelId}
      aria-describedby={hint ? hintId : undefined}
      data-setting={label}
      className={cn('flex min-h-13 min-w-0 flex-wrap items-center gap-x-4 gap-y-2', LANDED)}
    >
      <span
        className={cn(
          'grid h-12 shrink-0 place-items-center overflow-hidden rounded-lg bg-muted text-muted-foreground',
          wide ? 'w-24' : 'w-12',
        )}
      >
        {url ? <Picture src={url} alt="" className="size-full object-cover" /> : <ImageIcon />}
      </span>
      <div className="flex min-w-40 flex-1 flex-col">
        <span id={labelId} className={cn(LABEL, 'wrap-anywhere text-body select-auto')}>
          {label}
        </span>
        {hint && (
          <span id={hintId} className="wrap-anywhere text-pretty text-muted-foreground text-note">
            {hint}
          </span>
        )}
      </div>
      <div
        className={cn(
          'flex gap-2 @max-[40rem]/settings:w-full',
          // Under the text.
          wide ? '@max-[40rem]/settings:ps-28' : '@max-[40rem]/settings:ps-16',
        )}
      >
        {url && (
          <Button
            size="sm"
            variant="ghost"
            aria-label={`Remove ${label}`}
            data-agent-confirm={`Removes ${label}`}
            disabled={sending}
            onClick={() => onRemove()}
          >
            Remove
          </Button>
        )}
        <FileButton
          size="sm"
          variant="outline"
          accept={IMAGE_TYPES}
          aria-label={`${change} ${label}`}
          disabled={sending}
          focusableWhenDisabled
          onFiles={([file]) => file && pick(file)}
        >
          {sending && <QuietSpinner />}
          {sending ? 'Uploading…' : change}
        </FileButton>
      </div>
    </div>
  );
}
