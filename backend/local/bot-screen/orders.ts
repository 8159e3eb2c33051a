/** What a bot is to do on a screen, read from plain words with the names in quotes. */
export type Order = { person?: string } & (
  | { kind: 'see' }
  | { kind: 'find'; text: string; within?: string }
  | { kind: 'act'; steps: Step[] }
  | { kind: 'suggest'; changes: Change[] }
);

type Step = { ref: string; action: string; args?: unknown[] };
type Change = { ref: string; key?: string; value: unknown };

/** Longer ones are no orders. */
const LONGEST = 2_000;

/** What is quoted within a name follows a blank, and so doesn't end it. */
const QUOTED = '"([^"]*(?:(?<=\\s)"(?=\\S)[^"]*(?<=\\S)"[^"]*)*)"';
const SCREEN = /\bon ([^"]{1,100}?)'s screen[,:]?\s*/i;
const SEE = /\bwhat (?:do|can) you see\b/i;
const FIND = new RegExp(`\\bfind ${QUOTED}(?: in ${QUOTED})?`, 'i');
/**
 * Six groups, read by position in readOrder and toStep: set fills the first two, turn the next
 * two, press or open the last two. A new group in between would shift them all.
 */
const STEPS = new RegExp(
  `\\b(?:set ${QUOTED} to ${QUOTED}|turn ${QUOTED} (on|off)|(?:press|open) ${QUOTED}(?: in ${QUOTED})?)`,
  'gi',
);

/**
 * The first kind that fits wins: find, then suggest, then steps, then see. A question that also
 * holds a step is thus an act.
 */
export function readOrder(given: string): Order | undefined {
  if (given.length > LONGEST) return;
  const text = given.replaceAll('’', "'").replace(/[“”„]/g, '"');
  const person = SCREEN.exec(text)?.[1];
  const whose = person ? { person } : {};

  const found = FIND.exec(text);
  if (found?.[1]) {
    return { ...whose, kind: 'find', text: found[1], ...(found[2] && { within: found[2] }) };
  }
  const matches = [...text.matchAll(STEPS)];
  if (/\bsuggest\b/i.test(text)) {
    // A press puts no value anywhere, so it yields no change.
    const changes = matches.flatMap(([, field, value, toggle, on]): Change[] => {
      if (field && value !== undefined) return [{ ref: field, value }];
      return toggle ? [{ ref: toggle, key: 'checked', value: on?.toLowerCase() === 'on' }] : [];
    });
    if (changes.length) return { ...whose, kind: 'suggest', changes };
  }
  if (matches.length) return { ...whose, kind: 'act', steps: matches.map(toStep) };
  return SEE.test(text) ? { ...whose, kind: 'see' } : undefined;
}

function toStep([, field = '', value, toggle, on, button = '', within]: RegExpExecArray): Step {
  // Compared with undefined, as an empty value is an order too: it clears the field.
  if (value !== undefined) return { ref: field, action: 'setValue', args: [value] };
  if (toggle) return { ref: toggle, action: 'setChecked', args: [on?.toLowerCase() === 'on'] };
  // The surrounding part becomes the ref and the button its argument: press "Delete" in "Mira"
  // gives ref Mira with args ["Delete"].
  return within
    ? { ref: within, action: 'press', args: [button] }
    : { ref: button, action: 'press' };
}
