import { mannerOf } from '#backend/local/orders/manner.ts';
import { spoken } from '#backend/local/orders/spoken.ts';
import { escapePattern } from '#common/texts/escape-pattern.ts';
import { NAME_END } from '#common/texts/mentions.ts';

const GREETED = String.raw`(?:hi|hello|hey|ok|okay|so|and|dear|please|thanks|thank you|yes|no)[\s,]+`;

/** "Heron what's new?", but not "Heron was new". */
const ASKED = /^(?:who|what|when|where|which|why|how)\b/i;

/**
 * What is said to somebody who is called by name, with or without "@"; nothing where people only talk
 * about them: "Heron, help please" is said to Heron, "Heron was quick" is not.
 */
export function saidTo(name: string, text: string): string | undefined {
  const words = spoken(text).replaceAll('\\_', '_');
  const called = `@?${escapePattern(name)}${NAME_END}`;

  // Whatever comes before it was said to others.
  const begins = new RegExp(`(?:^|[.!?…)]\\s+|\\n\\s*)((?:${GREETED})*)(${called})(.*)$`, 'isu');
  const [, greeted = '', call = '', rest] = begins.exec(words) ?? [];
  if (rest !== undefined) {
    const said = `${greeted}${rest.replace(/^[\s,:;.!?–—-]+/, '')}`.trim();
    const isCalled = call.startsWith('@') || greeted !== '' || /^\s*(?:[,:;!?–—-]|$)/.test(rest);
    if (isCalled || ASKED.test(said) || ['order', 'stop'].includes(mannerOf(said))) return said;
  }

  const ends = new RegExp(`^(.*?)(?:,\\s*|\\s+(?=@))${called}[\\s.!?]*$`, 'isu');
  const greets = new RegExp(`^((?:${GREETED})+)${called}[\\s.!?]*$`, 'isu');
  const [, before] = ends.exec(words) ?? greets.exec(words) ?? [];
  return before?.trim();
}
