/*
 * Shows the person's own profile for editing and saves what they change. Text, status, picture and
 * removal of the picture all go through `run`, which clears the last error, awaits the step and
 * then either starts the short "saved" sign or puts a sentence in `error`. It answers with a
 * boolean instead of throwing, so the callers need no failure handling of their own.
 */
import { useEffect, useState } from 'react';
import { toMember } from '#src/chat/lines/member-look.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { uploadPicture } from '#src/lib/upload-picture.ts';
import { useHere } from '#src/lib/use-here.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import {
  type ProfileChange,
  ProfileFields,
} from '#storybook/src/components/app/settings/profile-fields.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

const SAVED_MS = 2_000;

function Profile() {
  const me = usePlace((place) => place.me);
  const [error, setError] = useState('');
  const [uploading, setUploading] = useState(false);
  const [saved, tellSaved] = useSaved();
  const here = useHere();
  // Stands below the hooks, which have to run in the same order whether or not `me` is there.
  if (!me) return null;

  /** Tells whether it went through. */
  async function run(step: () => Promise<void>): Promise<boolean> {
    setError('');
    try {
      await step();
      tellSaved();
      return true;
    } catch (failure) {
      const sentence = sayError(failure, "Couldn't save your profile.");
      // Set even when the form may be gone; the toast below is for that case, where nobody would
      // see `error`.
      setError(sentence);
      // Closing the settings saves what was typed, too.
      if (!here.current) toast.error(sentence);
      return false;
    }
  }

  // `clearAfter` is a span and stays out of what is sent; `clearAt` turns it into a moment.
  const save = ({ clearAfter, ...change }: ProfileChange) =>
    run(() => rpc.users.setProfile({ ...change, clearAt: clearAt(clearAfter) }));

  async function setPhoto(file: File) {
    setUploading(true);
    // The upload runs inside the step, so a failed upload is told like a failed save and leaves
    // the avatar as it was.
    const arrived = await run(async () => {
      await rpc.users.setProfile({ avatar: await uploadPicture(file) });
    });
    // Reached after a failure too, since `run` catches it; otherwise the form would stay in its
    // uploading state.
    setUploading(false);
    return arrived;
  }

  return (
    <ProfileFields
      member={toMember(me)}
      username={me.name}
      display={me.display ?? ''}
      custom={me.custom}
      customUntil={me.customUntil}
      uploading={uploading}
      saved={saved}
      error={error}
      onSave={save}
      onAvatar={setPhoto}
      onRemoveAvatar={() => run(() => rpc.users.setProfile({ avatar: null }))}
    />
  );
}

/**
 * A span of 60,000 becomes the time one minute from now. Zero, null and undefined pass through
 * unchanged, so "no end" and "not mentioned" stay distinct.
 */
const clearAt = (after: ProfileChange['clearAfter']) => (after ? Date.now() + after : after);

/**
 * Counts saves instead of holding a flag: a second save within the two seconds changes the count
 * from 1 to 2, which reruns the effect, drops the old timer and gives the sign its full time
 * again. The timer sets the count back to 0.
 */
function useSaved() {
  const [saves, setSaves] = useState(0);
  useEffect(() => {
    if (!saves) return;
    const timer = setTimeout(() => setSaves(0), SAVED_MS);
    return () => clearTimeout(timer);
  }, [saves]);
  return [saves > 0, () => setSaves((count) => count + 1)] as const;
}

export const profile: Section = {
  page: 'profile',
  View: Profile,
  rows: [
    { anchor: 'profile-display', label: 'Display name', keywords: 'username nickname' },
    { anchor: 'profile-custom', label: 'Custom status', keywords: 'emoji' },
  ],
};
