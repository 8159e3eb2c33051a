/**
 * What bots ask and tell the person whose screen they use. It stands above everything, open dialogs
 * included, and closes none of them.
 */
import { type ReactNode, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { moveFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import { hideFromTop, showOnTop } from '#weftkit/core/foundation/popups/display/top-layer.ts';
import { bindPersistentLayer } from '#weftkit/core/foundation/popups/layers/persistent-layers.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

type BotScreenColumnProps = {
  /** Without anything in it, it takes no place and no keys. */
  readonly shown: boolean;
  readonly children: ReactNode;
};

export function BotScreenColumn({ shown, children }: BotScreenColumnProps) {
  const column = useRef<HTMLDivElement>(null);
  /** Where the person was before they came here; nothing while they are elsewhere. */
  const from = useRef<HTMLElement>(undefined);

  const goBack = useCallback(() => {
    const element = from.current;
    from.current = undefined;
    if (element?.isConnected) moveFocus(element);
  }, []);

  useLayoutEffect(() => {
    const element = column.current;
    if (!element || !shown) return;
    showOnTop(element);
    const leave = bindPersistentLayer(element);
    return () => {
      leave();
      hideFromTop(element);
    };
  }, [shown]);

  useLayoutEffect(() => {
    // What had the focus may have gone by itself.
    if (from.current && !column.current?.contains(activeElement())) goBack();
  });

  useEffect(() => {
    const element = column.current;
    if (!element || !shown) return;
    const move = (_: KeyboardEvent, pass: () => void) => {
      if (!element.contains(activeElement())) {
        return moveFocus(element.querySelector('button') ?? element);
      }
      // The same key leads on to notices, and from there back to where the person was.
      goBack();
      const left = activeElement();
      if (left instanceof HTMLElement && element.contains(left)) left.blur();
      pass();
    };
    return shortcuts.register('F6', move, {
      layer: element,
      when: () => !activeElement()?.closest('[data-slot="toast-region"]'),
      allowInInput: true,
      description: 'Move focus to what bots ask and changed',
    });
  }, [shown, goBack]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only follows what happens to the buttons in it
    <div
      ref={column}
      data-agent-hidden=""
      data-slot="bot-screen-notices"
      onFocus={({ currentTarget, relatedTarget }) => {
        if (relatedTarget instanceof HTMLElement && !currentTarget.contains(relatedTarget)) {
          from.current = relatedTarget;
        }
      }}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (relatedTarget && !currentTarget.contains(relatedTarget)) from.current = undefined;
      }}
      // Whoever has answered goes on where they were.
      onClick={goBack}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        // What lies below stays open.
        event.preventDefault();
        goBack();
      }}
      className="pointer-events-none fixed inset-x-0 top-auto bottom-24 m-0 mx-auto hidden h-auto w-106 max-w-[calc(100vw-2rem)] flex-col gap-2 overflow-visible border-0 bg-transparent p-0 text-foreground open:flex"
    >
      {children}
    </div>
  );
}
