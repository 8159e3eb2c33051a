import { timed } from '#bench/frames.ts';
import { writeValue } from '#weftkit/core/foundation/forms/field-value.ts';

export function focusField(container: Element): HTMLInputElement {
  const field = container.querySelector('input');
  if (!field) throw new Error('No field to type into');
  field.focus();
  return field;
}

/** What each letter of the words takes, from the key until its picture is there. */
export async function typeWords(field: HTMLInputElement, words: readonly string[]) {
  const times: number[] = [];
  for (const word of words) {
    for (let length = 0; length <= word.length; length++) {
      const took = await timed(() => writeValue(field, word.slice(0, length), { asUser: true }));
      if (length) times.push(took);
    }
  }
  return times;
}
