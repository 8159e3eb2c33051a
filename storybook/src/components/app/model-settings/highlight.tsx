import { escapePattern } from '#common/texts/escape-pattern.ts';
import { searchTerms } from '#storybook/src/components/app/model-settings/group-models.ts';

type HighlightProps = { readonly text: string; readonly query: string };

/** A text with each word of the search marked. */
export function Highlight({ text, query }: HighlightProps) {
  const terms = searchTerms(query);
  if (!terms.length) return text;
  const parts = text.split(new RegExp(`(${terms.map(escapePattern).join('|')})`, 'i'));
  // What was split at stands between the others.
  return parts.map((part, index) =>
    index % 2 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts are only their places
      <mark key={index} className="rounded-xs bg-primary-soft text-inherit">
        {part}
      </mark>
    ) : (
      part
    ),
  );
}
