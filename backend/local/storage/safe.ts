import { freshKey, keyOfFolder, seal, unseal } from '#common/sealing.ts';

export type Safe = ReturnType<typeof createSafe>;

/** Seals what nobody may read in the records, under a key that lies beside them. */
export function createSafe(folder?: string) {
  let key: Buffer | undefined;
  const theKey = () => {
    key ??= folder ? keyOfFolder(folder) : freshKey();
    return key;
  };
  return {
    seal: (text: string): string => seal(theKey(), text).toString('base64'),
    /** Nothing where the key is another one by now. */
    open(sealed: string): string | undefined {
      try {
        return unseal(theKey(), Buffer.from(sealed, 'base64'));
      } catch {
        return undefined;
      }
    },
  };
}
