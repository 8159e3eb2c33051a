/** Formatters are slow to make, and every chosen value needs one. */
const formats = new Map<string, Intl.ListFormat>();

/** The text of several chosen labels. Beyond `maxLabels`, only how many there are. */
export function formatLabels(
  labels: readonly string[],
  {
    maxLabels,
    getMoreLabel,
  }: {
    readonly maxLabels?: number | undefined;
    readonly getMoreLabel?: ((count: number) => string) | undefined;
  } = {},
  locale = 'en-US',
): string {
  if (maxLabels === undefined) return labels.join(', ');
  const more = labels.length - maxLabels;
  const shown =
    more > 0 ? [...labels.slice(0, maxLabels), getMoreLabel?.(more) ?? `${more} more`] : labels;
  // Without words of its own, the list speaks English throughout.
  return formatOf(getMoreLabel ? locale : 'en-US').format(shown);
}

function formatOf(locale: string) {
  let format = formats.get(locale);
  if (!format) {
    format = new Intl.ListFormat(locale, { type: 'conjunction' });
    formats.set(locale, format);
  }
  return format;
}
