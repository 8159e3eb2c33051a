/*
 * Lets a person edit their picture, display name and custom status, and choose how long the status
 * stays. Each field saves by itself through `onSave` with just the parts that change, and the
 * parent answers with new props, `saved` and `error`. A picture takes one of two ways: a GIF goes
 * straight to `onAvatar`, while other files pass through a dialog for cropping first. The choice
 * of length is held here, because the parent only knows the moment at which the status ends.
 */
import { Check } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { AvatarCropDialog } from '#storybook/src/components/app/avatar-crop-dialog.tsx';
import { FileButton } from '#storybook/src/components/app/file-button.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingText } from '#storybook/src/components/app/settings/setting-text.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Reveal } from '#storybook/src/components/ui/reveal.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { time } from '#storybook/src/lib/format-time.ts';
import { IMAGE_TYPES } from '#storybook/src/lib/image-types.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

const MINUTE_MS = 60_000;

/** After how long a status in one's own words goes by itself. */
const CLEAR_AFTER: readonly { id: string; label: string; ms: number | null }[] = [
  { id: 'never', label: "Don't clear", ms: null },
  { id: '30m', label: '30 minutes', ms: 30 * MINUTE_MS },
  { id: '1h', label: '1 hour', ms: 60 * MINUTE_MS },
  { id: '4h', label: '4 hours', ms: 240 * MINUTE_MS },
  { id: '24h', label: '24 hours', ms: 1_440 * MINUTE_MS },
];

/**
 * A field that is absent isn't part of the change. For `clearAfter` that differs from null, which
 * is itself a choice: never clear.
 */
export type ProfileChange = {
  readonly display?: string;
  readonly custom?: string;
  /** In milliseconds from now; null for never. */
  readonly clearAfter?: number | null;
};

type ProfileFieldsProps = {
  readonly member: MemberLook;
  readonly username: string;
  readonly display?: string | undefined;
  readonly custom?: string | undefined;
  /** When the custom status goes, in epoch milliseconds. */
  readonly customUntil?: number | undefined;
  readonly uploading: boolean;
  /** For a moment after something was saved. */
  readonly saved: boolean;
  readonly error: string;
  /** Tells whether it went through. */
  readonly onSave: (change: ProfileChange) => Promise<boolean>;
  /** Tells whether it went through. */
  readonly onAvatar: (file: File) => Promise<boolean>;
  readonly onRemoveAvatar: () => void;
};

/** How others see the person. */
export function ProfileFields({
  username,
  display = '',
  custom = '',
  customUntil,
  saved,
  error,
  onSave,
  ...photo
}: ProfileFieldsProps) {
  // Holds the id of a length, not an end. It isn't derived from `customUntil`, whose time the hint
  // of the row shows instead.
  const [clearAfter, setClearAfter] = useState('never');
  // Turns an id into milliseconds: `1h` gives 3,600,000. Both `never` and an unknown id give null.
  const lengthOf = (choice: string) => CLEAR_AFTER.find(({ id }) => id === choice)?.ms ?? null;
  /** The press that chose another length: the list closes by the same one. */
  const answered = useRef<Event>(undefined);

  // Sends the length alone, so the text of the status isn't part of this change. The length is
  // passed in rather than read from state, which would still hold the old choice during this call.
  function clear(choice: string) {
    setClearAfter(choice);
    void onSave({ clearAfter: lengthOf(choice) });
  }

  // `photo` holds the props that weren't taken out by name above, so `error` and `saved` have to
  // be handed to `PhotoRow` separately. An error hides the saved mark, so the two don't show
  // together.
  return (
    <SettingsSection>
      <PhotoRow {...photo} error={error} saved={saved && !error} />
      <SettingText
        id="profile-display"
        label="Display name"
        hint={`Shown instead of your username, @${username}.`}
        placeholder={username}
        max={32}
        value={display}
        onSave={(text) => onSave({ display: text })}
      />
      <SettingText
        id="profile-custom"
        label="Custom status"
        hint="Under your name in the member list and on your profile. Add an emoji by typing or pasting one."
        placeholder="What are you up to?"
        max={128}
        value={custom}
        onSave={(text) => onSave({ custom: text, clearAfter: lengthOf(clearAfter) })}
      />
      {custom && (
        <SettingRow
          label="Clear after"
          hint={customUntil ? `Clears at ${time(customUntil)}.` : undefined}
        >
          <Select
            value={clearAfter}
            onValueChange={(choice, { event }) => {
              // Remembered so that `onOpenChange` can tell this press apart. When the list closes
              // with the same event, the choice has been sent already; without this, picking a new
              // length would save twice. Pressing the length that is already chosen brings an
              // event that isn't stored here, and is saved from there.
              answered.current = event;
              clear(choice);
            }}
            onOpenChange={(_open, { reason, event }) => {
              // What already stands there counts, too: it is counted from now, or the status stays.
              if (reason === 'item-press' && event !== answered.current) clear(clearAfter);
            }}
          >
            <SelectTrigger aria-label="Clear after" className="w-40">
              <SelectValue />
            </SelectTrigger>
            <SelectContent>
              {CLEAR_AFTER.map(({ id, label }) => (
                <SelectItem key={id} value={id}>
                  {label}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
        </SettingRow>
      )}
      {error && (
        <div>
          <FormError>{error}</FormError>
        </div>
      )}
    </SettingsSection>
  );
}

/**
 * The element with `role="status"` stays in the page while its content comes and goes, because
 * screen readers announce changes inside a live region more reliably than a region that appears
 * along with its text.
 */
const Saved = ({ show }: { show: boolean }) => (
  <div role="status">
    <Reveal
      show={show}
      className="flex items-center gap-1.5 text-muted-foreground text-note [&_.lucide]:text-success"
    >
      <Check /> Saved
    </Reveal>
  </div>
);

type PhotoRowProps = Pick<
  ProfileFieldsProps,
  'member' | 'uploading' | 'saved' | 'error' | 'onAvatar' | 'onRemoveAvatar'
>;

/**
 * Takes the file from the button and decides whether it needs framing. While uploading, both
 * buttons are disabled, so a second upload or a removal can't be started from here.
 */
function PhotoRow({ member, uploading, saved, error, onAvatar, onRemoveAvatar }: PhotoRowProps) {
  // The file that is being framed; the dialog is open exactly while this is set. An empty
  // selection sets undefined, which leaves it closed.
  const [picked, setPicked] = useState<File>();

  return (
    <div className="flex min-w-0 flex-wrap items-center gap-x-4 gap-y-2">
      <MemberAvatar member={member} className="size-14" />
      <div className="flex flex-wrap gap-2">
        <FileButton
          size="sm"
          variant="outline"
          accept={IMAGE_TYPES}
          disabled={uploading}
          focusableWhenDisabled
          onFiles={([file]) => {
            // Framed, it would stand still.
            if (file?.type === 'image/gif') void onAvatar(file);
            else setPicked(file);
          }}
        >
          {uploading && <QuietSpinner />}
          {uploading ? 'Uploading…' : 'Upload photo'}
        </FileButton>
        {member.image && (
          <Button
            size="sm"
            variant="outline"
            disabled={uploading}
            data-agent-confirm="Removes your profile picture"
            onClick={() => onRemoveAvatar()}
          >
            Remove
          </Button>
        )}
      </div>
      <Saved show={saved} />
      <span className="ms-auto text-muted-foreground text-note">An image up to 8 MB.</span>
      {picked && (
        <FramePhoto
          file={picked}
          onCrop={onAvatar}
          error={error}
          onClose={() => setPicked(undefined)}
        />
      )}
    </div>
  );
}

type FramePhotoProps = {
  file: File;
  onCrop: (file: File) => Promise<boolean>;
  error: string;
  onClose: () => void;
};

/**
 * `file` is turned into an address here, and the remaining props go to the dialog untouched. The
 * first render returns nothing, as the address exists only after the effect has run.
 */
function FramePhoto({ file, ...dialog }: FramePhotoProps) {
  const [src, setSrc] = useState<string>();
  useEffect(() => {
    const address = URL.createObjectURL(file);
    setSrc(address);
    // An object URL keeps its file in memory until it is revoked. This runs when another file
    // comes in and when the dialog goes, so one address is held at a time.
    return () => URL.revokeObjectURL(address);
  }, [file]);
  // Only the last extension is cut off: `trip.day1.png` becomes `trip.day1`, and a name without a
  // dot stays as it is.
  return src && <AvatarCropDialog src={src} name={file.name.replace(/\.[^.]*$/, '')} {...dialog} />;
}
