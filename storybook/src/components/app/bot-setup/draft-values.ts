/** What a bot is made of, as the draft beside the setup chat holds it. */
export const FIELDS = ['Name', 'Job', 'Tone', 'Face'] as const;

export type DraftField = (typeof FIELDS)[number];
export type DraftValues = Record<DraftField, string>;
/** What the person changed, and Setup doesn't know yet. */
export type DraftChanges = Partial<DraftValues>;

export const EMPTY: DraftValues = { Name: '', Job: '', Tone: '', Face: '' };

/** What Setup did to the draft in one go. */
export type DraftFill = {
  id: string;
  /** It came while the chat was open, and the person sees it typed. */
  live: boolean;
  steps: readonly { ref: string; action: string; args?: readonly unknown[] }[];
};

const SAVE = 'Save what I changed in the draft:';

/** How the person tells Setup what the draft says now. */
export const saveText = (values: DraftValues): string =>
  [SAVE, ...FIELDS.map((field) => `${field}: ${values[field]}`)].join('\n');

/** What the draft says once all fills have been played. */
export function valuesOf(fills: readonly DraftFill[]): DraftValues {
  const values = { ...EMPTY };
  for (const { ref, action, args } of fills.flatMap(({ steps }) => steps)) {
    const field = fieldNamed(ref);
    if (field && action === 'setValue' && typeof args?.[0] === 'string') values[field] = args[0];
  }
  return values;
}

const fieldNamed = (ref: string): DraftField | undefined =>
  FIELDS.find((field) => field.toLowerCase() === ref.trim().toLowerCase());

const LETTERS = 2;
const MOST_FRAMES = 18;

/** The text as it grows while somebody types it, in few enough steps to watch. */
export function typing(text: string): string[] {
  const count = Math.min(Math.max(Math.ceil(text.length / LETTERS), 1), MOST_FRAMES);
  return Array.from({ length: count }, (_, index) =>
    text.slice(0, Math.ceil((text.length * (index + 1)) / count)),
  );
}
