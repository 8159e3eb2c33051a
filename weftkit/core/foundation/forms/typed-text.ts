/**
 * Hands over what a person wrote, or the browser restored, before the field was bound. `shown` are
 * the texts that the component itself may have put there.
 */
export function takeTypedText(
  field: HTMLInputElement | HTMLTextAreaElement,
  shown: readonly string[],
  take: (text: string) => void,
) {
  const { value, defaultValue } = field;
  if (value !== defaultValue && !shown.includes(value)) take(value);
}
