/** What the people and places of the workshop look like, where nobody has chosen otherwise. */
import type { Resident } from '#backend/local/community/people.ts';
import emblem from '#backend/local/community/pictures/emblem.png?inline';
import house from '#backend/local/community/pictures/house.png?inline';
import leaf from '#backend/local/community/pictures/leaf.png?inline';
import pot from '#backend/local/community/pictures/pot.png?inline';
import sea from '#backend/local/community/pictures/sea.png?inline';
import { storePicture } from '#backend/local/community/store-picture.ts';
import { WORKSHOP } from '#backend/local/community/workshop.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Feature } from '#backend/local/shared/feature.ts';
import { uploadUrl } from '#backend/local/shared/uploads.ts';
import type { Upload } from '#backend/local/storage/rows.ts';
import type { MarkRecord } from '#backend/records/mark.ts';

/**
 * Whoever isn't named here, such as `tomas`, stays without a picture.
 */
const FACES: Partial<Record<Resident, string>> = { ines: sea, noor: leaf, pia: pot, jonah: house };

/**
 * By the name of the channel; one that is renamed finds no mark.
 */
const MARKS: Record<string, MarkRecord> = {
  workshop: { icon: 'hammer', color: 'orange' },
  garden: { icon: 'leaf', color: 'green' },
};

/** Shows a stored picture to everybody, and answers its address. */
function show({ tables }: Backend, upload: Upload): string {
  tables.uploads.set(upload.key, { ...upload, open: true });
  return uploadUrl(upload);
}

/**
 * Stores all pictures first, as that is awaited, and hands `save` a callback that only changes
 * rows. It fills gaps and leaves alone what is set, so a second run would change nothing that the
 * first one did.
 */
export const looks: Feature = {
  async seed(backend, save) {
    const { accounts, servers, channels } = backend.tables;
    // Residents only: an account that somebody made keeps its empty avatar.
    const faceless = accounts.filter(({ resident, avatar }) => resident && !avatar);
    const faces = await Promise.all(
      faceless.flatMap(({ _id, name }) => {
        const picture = FACES[name as Resident];
        // An empty list makes `flatMap` drop the resident, so the result holds just those who get
        // a face.
        return picture ? storePicture(backend, name, picture).then((face) => ({ _id, face })) : [];
      }),
    );
    const storedEmblem = await storePicture(backend, 'emblem', emblem);
    save(() => {
      for (const { _id, face } of faces) accounts.patch(_id, { avatar: show(backend, face) });
      // A workshop that was renamed or has an icon isn't found, and then its channels get no marks
      // either. The faces above are set all the same.
      const workshop = servers.find(({ name, icon }) => name === WORKSHOP.name && icon === null);
      if (!workshop) return;
      servers.patch(workshop._id, { icon: show(backend, storedEmblem) });
      for (const { _id, name, mark, server_id } of channels.values()) {
        const own = MARKS[name];
        // Other servers may have a channel called "garden" too, so the server is checked as well
        // as the name.
        if (own && !mark && server_id === workshop._id) channels.patch(_id, { mark: own });
      }
    });
  },
  start: () => ({}),
};
