/*
 * Lists a server's custom emoji with a Remove button each, and ends with a row for adding one from
 * an image file. The list is drawn straight from the props, so an added or removed picture shows
 * only once the parent passes a new `emoji` array. The last row is there even when nobody may add,
 * because it also tells that the list is empty.
 */
import type { EmojiRecord } from '#backend/records/emoji.ts';
import { FileButton } from '#storybook/src/components/app/file-button.tsx';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { IMAGE_TYPES } from '#storybook/src/lib/image-types.ts';

type ServerEmojiListProps = {
  /**
   * `id` is the key and what `onRemove` gets; `name` is only shown, between colons, and used in
   * the labels.
   */
  readonly emoji: readonly EmojiRecord[];
  /**
   * Left out, the button for adding isn't drawn. It gets one file at a time: the first of those
   * picked, and no call at all when the pick is empty.
   */
  readonly onAdd?: ((file: File) => void) | undefined;
  /** One is on its way. */
  readonly adding?: boolean | undefined;
  /**
   * Called with the emoji's `id`, not with its name.
   */
  readonly onRemove: (id: string) => void;
};

/** The pictures that people in a server can write with. */
export const ServerEmojiList = ({ emoji, onAdd, adding, onRemove }: ServerEmojiListProps) => (
  <SettingsSection description="Everyone in the server can use these in messages and reactions, as :name:.">
    {emoji.map(({ id, name, url }) => (
      <SettingRow
        key={id}
        label={
          <span className="flex items-center gap-3">
            <Picture src={url} alt="" className="size-8 shrink-0 object-contain" />:{name}:
          </span>
        }
      >
        <Button
          size="sm"
          variant="ghost"
          aria-label={`Remove ${name}`}
          data-agent-confirm={`Removes the ${name} emoji from this server`}
          onClick={() => onRemove(id)}
        >
          Remove
        </Button>
      </SettingRow>
    ))}
    <SettingRow
      anchor="server-emoji"
      label={
        <span className="font-normal text-muted-foreground">
          {emoji.length
            ? 'Add another from an image.'
            : 'No custom emoji yet. Add one from an image.'}
        </span>
      }
    >
      {onAdd && (
        <FileButton
          variant="outline"
          size="sm"
          accept={IMAGE_TYPES}
          disabled={adding}
          focusableWhenDisabled
          data-pending={adding ? '' : undefined}
          onFiles={([file]) => file && onAdd(file)}
        >
          Add emoji
        </FileButton>
      )}
    </SettingRow>
  </SettingsSection>
);
