/** Tells people who use a screen reader what a trigger menu offers. */
import type { TriggerMenuState } from '#weftkit/core/components/trigger-menu/trigger-menu-state.ts';
import { announce } from '#weftkit/core/foundation/focus/announce.ts';

// Typing goes on meanwhile, and a count that holds for one letter is nothing but noise.
const DELAY_MS = 350;

/** `active` is whether a trigger is being followed, which a menu that shows nothing may do as well. */
export function statusText(
  { open, argument, hint, status }: Pick<TriggerMenuState, 'open' | 'argument' | 'hint' | 'status'>,
  { active, count }: { readonly active: boolean; readonly count: number },
): string {
  if (!open && !active) return '';
  if (status === 'loading') return 'Loading';
  if (status === 'error') return "Couldn't load";
  if (!open) return argument ? `${argument}. ${hint}`.trim() : '';
  if (!count) return 'No matches';
  const help = 'Up and Down to choose, Enter to insert';
  const next = argument ? ', Tab for the next' : '';
  return `${count} suggestion${count === 1 ? '' : 's'}. ${help}${next}`;
}

/** `region` is where the application wants the text, if anywhere. */
export function createStatusSpeech(
  text: () => string,
  region: () => { readonly element: HTMLElement; readonly writes: boolean } | undefined,
) {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function speak() {
    const message = text();
    const own = region();
    if (!own) {
      announce(message);
    } else if (own.writes) {
      // Only what changed is read.
      const repeats = message !== '' && own.element.textContent === message;
      own.element.textContent = repeats ? `${message}\u00A0` : message;
    }
  }

  const cancel = () => clearTimeout(timer);
  return {
    cancel,
    request() {
      cancel();
      timer = setTimeout(speak, DELAY_MS);
    },
  };
}
