import type { ComposerTrigger } from '#storybook/src/components/app/composer-editor/suggestion.ts';
import { matchTyped, startsMention, TYPED_END, tokenFor } from '#storybook/src/lib/link-typed.ts';
import type { TokenInputController } from '#weftkit/bindings/token-input.tsx';

/** How far back a name may begin. */
const LOOK_BEHIND = 120;

/** Makes a reference of a name as soon as the word behind it ends. */
export function linkNameAtCaret(
  { editor, insert }: TokenInputController,
  triggers: readonly ComposerTrigger[],
) {
  const before = editor?.composing() ? undefined : editor?.textBefore(LOOK_BEHIND);
  const end = before?.text.at(-1) ?? '';
  if (!before || !TYPED_END.test(end)) return;
  const { offset } = before;
  const text = before.text.slice(0, -1);
  // What stands before the first letter is unknown, unless nothing does.
  for (let at = offset ? 1 : 0; at < text.length; at++) {
    const trigger = triggers.find(({ char }) => char === text[at]);
    if (!trigger || !startsMention(text, at)) continue;
    const match = matchTyped(text.slice(at + 1), trigger);
    if (!match || at + 1 + match.label.length !== text.length) continue;
    const range = { start: offset + at, end: offset + text.length + 1 };
    insert([tokenFor(match), end], { at: range });
    return;
  }
}
