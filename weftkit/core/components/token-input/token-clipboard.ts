/**
 * Values on the clipboard and in drags: as plain text for everybody, and as markup that another token
 * input reads the tokens from.
 */
import {
  fromText,
  type TokenCodec,
  type TokenInputValue,
  toLabel,
  toText,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import { escapeHtml } from '#weftkit/core/components/token-input/token-input-view.ts';

const CARRIED = /\bdata-ui-tokens="([^"]*)"/;
const REFERENCE = /&(?:#(\d+)|(quot|amp|lt|gt));/g;
const NAMED: Readonly<Record<string, string>> = { quot: '"', amp: '&', lt: '<', gt: '>' };

export function writeTokens(
  data: DataTransfer | null,
  value: TokenInputValue,
  codec: TokenCodec,
  plain: 'label' | 'text',
) {
  const text = toText(value, codec);
  const label = toLabel(value);
  data?.setData('text/plain', plain === 'label' ? label : text);
  data?.setData(
    'text/html',
    `<span data-ui-tokens="${escapeHtml(text)}">${escapeHtml(label)}</span>`,
  );
}

export function readTokens(data: DataTransfer | null, codec: TokenCodec): TokenInputValue {
  const carried = CARRIED.exec(data?.getData('text/html') ?? '')?.[1];
  return fromText(
    carried === undefined ? (data?.getData('text/plain') ?? '') : unescapeHtml(carried),
    codec,
  );
}

const unescapeHtml = (text: string) =>
  text.replace(REFERENCE, (whole, code: string | undefined, name = '') => {
    if (code === undefined) return NAMED[name] ?? whole;
    // A number beyond all letters comes only from somebody else's markup.
    return Number(code) <= 0x10ffff ? String.fromCodePoint(Number(code)) : whole;
  });
