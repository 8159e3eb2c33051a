import type { MemoryFile } from '#backend/records/project.ts';
import type { UnsavedTexts } from '#storybook/src/components/app/unsaved-texts.ts';

export type MemoryWords = Pick<MemoryFile, 'name' | 'description' | 'text'>;

const FIELDS = ['name', 'description', 'text'] as const;

/** What is written of a memory file, or over one, stays until it is saved or given up. */
export function memoryDraft(unsaved: UnsavedTexts, file: MemoryFile | undefined) {
  const idOf = (field: keyof MemoryWords) => `memory:${file?.name ?? ''}:${field}`;
  const before = (field: keyof MemoryWords) => file?.[field] ?? '';
  const left = (field: keyof MemoryWords) => {
    const found = unsaved.read(idOf(field));
    // Over what somebody else has written since, it would go unseen.
    return found?.over === before(field) ? found.text : before(field);
  };
  return {
    read: (): MemoryWords => ({
      name: left('name'),
      description: left('description'),
      text: left('text'),
    }),
    keep(words: Partial<MemoryWords>) {
      for (const field of FIELDS) {
        const text = words[field];
        if (text !== undefined) unsaved.keep(idOf(field), { text, over: before(field) });
      }
    },
    forget() {
      for (const field of FIELDS) unsaved.keep(idOf(field), undefined);
    },
  };
}
