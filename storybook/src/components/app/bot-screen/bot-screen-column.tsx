/**
 * What bots ask and tell the person whose screen they use. It stands above everything, open dialogs
 * included, and closes none of them.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react';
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

  useEffect(() => {
    const element = column.current;
    if (!element || !shown) return;
    let from: Element | null = null;
    /** To its first button, or back to where the person was. */
    const move = () => {
      const isHere = element.contains(activeElement());
      if (!isHere) from = activeElement();
      const target = isHere ? from : element.querySelector('button');
      if (target instanceof HTMLElement) moveFocus(target);
    };
    return shortcuts.register('F6', move, {
      layer: element,
      allowInInput: true,
      description: 'Move focus to what bots ask and changed',
    });
  }, [shown]);

  return (
    <div
      ref={column}
      data-agent-hidden=""
      data-slot="bot-screen-notices"
      className="pointer-events-none fixed inset-x-0 top-auto bottom-24 m-0 mx-auto hidden h-auto w-106 max-w-[calc(100vw-2rem)] flex-col gap-2 overflow-visible border-0 bg-transparent p-0 text-foreground open:flex"
    >
      {children}
    </div>
  );
}
