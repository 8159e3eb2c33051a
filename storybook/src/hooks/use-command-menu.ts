import { useCallback, useId, useLayoutEffect, useRef, useState } from 'react';

const OPTION = '[role="option"]:not([hidden], [aria-disabled="true"])';

/**
 * A list of commands that is worked from a text field, which keeps the focus.
 *
 * `menu` goes to the list, `field` to the field, and each key that is pressed there to `key`, which
 * tells whether it took it. The highlight begins anew with every other `reset`.
 */
export function useCommandMenu(open: boolean, reset: unknown) {
  const list = useRef<HTMLDivElement>(null);
  const ref = useCallback((element: HTMLDivElement) => {
    list.current = element;
    return () => {
      // One that fades out goes after the next has come.
      if (list.current === element) list.current = null;
    };
  }, []);
  const id = useId();
  const [moved, setMoved] = useState<{ to: string; reset: unknown }>();
  const [active, setActive] = useState<string>();
  const highlight = moved && Object.is(moved.reset, reset) ? moved.to : undefined;
  const onHighlight = (to: string) => setMoved({ to, reset });

  // After each drawing, since the list has its first option highlighted by itself.
  useLayoutEffect(() => setActive(open ? highlighted(list.current)?.id : undefined));

  function step(by: -1 | 1) {
    const options = [...(list.current?.querySelectorAll<HTMLElement>(OPTION) ?? [])];
    const at = options.findIndex((option) => option.matches('[data-highlighted]'));
    const from = at < 0 && by < 0 ? 0 : at;
    const next = options[(from + by + options.length) % options.length];
    next?.scrollIntoView({ block: 'nearest' });
    if (next?.dataset.value !== undefined) onHighlight(next.dataset.value);
  }

  return {
    menu: { ref, id, highlight, onHighlight },

    field: {
      role: 'combobox',
      'aria-autocomplete': 'list',
      'aria-expanded': open,
      ...(open && { 'aria-controls': id, 'aria-activedescendant': active }),
    } as const,

    key(name: string): boolean {
      if (!open) return false;
      if (name === 'ArrowDown') step(1);
      else if (name === 'ArrowUp') step(-1);
      else if (name === 'Enter' || name === 'Tab') highlighted(list.current)?.click();
      else return false;
      return true;
    },
  };
}

export type CommandMenu = ReturnType<typeof useCommandMenu>['menu'];

const highlighted = (list: HTMLElement | null) =>
  list?.querySelector<HTMLElement>(`${OPTION}[data-highlighted]`);
