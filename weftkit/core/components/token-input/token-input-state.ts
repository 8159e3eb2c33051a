/** The options of a token input, and what of them is state. */
import type { Token } from '#common/texts/token.ts';
import {
  defaultCodec,
  fromText,
  normalizeValue,
  type Segments,
  type TokenCodec,
  type TokenInputValue,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import {
  controlOptions,
  type FormControlState,
  syncControl,
} from '#weftkit/core/foundation/forms/control-state.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import {
  type AttributeParser,
  type OptionValues,
  typed,
} from '#weftkit/core/foundation/kernel/kinds.ts';
import type { UndoSettings } from '#weftkit/core/foundation/kernel/undo-stack.ts';

/** What an owner hears of a change besides the value. */
export type TokenInputChange = ChangeDetails & {
  readonly inputType?: string | undefined;
  readonly removed: readonly Token[];
};

const readValue: AttributeParser<Segments> = (text) =>
  text === null ? (undefined as never) : fromText(text);

export const tokenInputOptions = {
  ...controlOptions,
  value: readValue,
  defaultValue: typed<Segments>('value'),
  onValueChange: typed<(value: TokenInputValue, details: TokenInputChange) => void>('callback'),
  onSubmit:
    typed<(value: TokenInputValue, details: { readonly event?: Event | undefined }) => void>(
      'callback',
    ),
  /** "enter", or anything else for Enter with the command key. */
  submitShortcut: 'string',
  /** What a first delete does to a token: "whole" takes it, "select" selects it, "revert" makes it text. */
  tokenDeletion: 'string',
  /** "label" copies the labels of tokens as plain text, not the text of the codec. */
  copy: 'string',
  codec: typed<TokenCodec>('value'),
  getTokenDescription: typed<(token: Token) => string>('value'),
  history: typed<UndoSettings>('value'),
} as const;

export type TokenInputOptions = OptionValues<typeof tokenInputOptions>;

export type TokenInputState = FormControlState & {
  value: TokenInputValue;
  /** What a reset of the form goes back to. */
  initial: TokenInputValue;
  /** The ids of the tokens in the selection, joined by blanks. */
  selected: string;
  /** Counts the changes of the set of token hosts. */
  hosts: number;
  /** Whether the application renders the tokens. */
  custom: boolean;
};

const normalized = new WeakMap<Segments, TokenInputValue>();

/** The same value for the same list, whose tokens so keep their ids. */
export function toValue(given: Segments): TokenInputValue {
  let value = normalized.get(given);
  if (!value) {
    value = normalizeValue(given);
    normalized.set(given, value);
    normalized.set(value, value);
  }
  return value;
}

export const tokenInputState = ({ defaultValue = [] }: TokenInputOptions): TokenInputState => ({
  ...syncControl({}),
  formDisabled: false,
  value: toValue(defaultValue),
  initial: toValue(defaultValue),
  selected: '',
  hosts: 0,
  custom: false,
});

export const syncTokenInput = (options: TokenInputOptions): Partial<TokenInputState> => ({
  ...syncControl(options),
  ...(options.value && { value: toValue(options.value) }),
  ...(options.defaultValue && { initial: toValue(options.defaultValue) }),
});

export const codecOf = ({ codec = defaultCodec }: TokenInputOptions) => codec;

const STATUS_WORDS = { pending: ', loading', unresolved: ', unresolved' };

export const describeToken = ({ getTokenDescription }: TokenInputOptions, token: Token) =>
  getTokenDescription?.(token) ?? token.type + (token.status ? STATUS_WORDS[token.status] : '');
