import { useEffect, useMemo, useRef, useState } from 'react';
import type { CardSource } from '#storybook/src/components/app/card-text-editor/card-source.ts';
import { useCardTextRoom } from '#storybook/src/components/app/card-text-editor/card-text-editing.ts';

type SharedSource = CardSource & {
  /** Keeps the text together until the release, also when nobody looks at it any more. */
  hold(): () => void;
};

/**
 * The shared text of a card, for editing it as markdown. Nothing while it isn't there: then there is
 * only the stored text.
 *
 * @param begun somebody has changed it here, and goes on from what they saw
 */
export function useCardSource(
  surface: string,
  detail: string,
  begun: boolean,
): SharedSource | undefined {
  const { room, state } = useCardTextRoom(surface);
  const [source, setSource] = useState<CardSource>();
  const isBegun = useRef(begun);
  isBegun.current = begun;

  useEffect(() => {
    if (!state || begun) return;
    const { doc, seed } = state;
    let wanted = true;
    let release = () => {};
    const open = async () => {
      const { openCardSource } = await import(
        '#storybook/src/components/app/card-text-editor/card-source.ts'
      );
      const look = () => {
        if (wanted && !isBegun.current) setSource(openCardSource(doc, { seed, detail }));
      };
      if (!wanted) return;
      look();
      doc.on('update', look);
      release = () => doc.off('update', look);
    };
    void open();
    return () => {
      wanted = false;
      release();
    };
  }, [state, detail, begun]);
  return useMemo(
    () => state && room && source && { ...source, hold: () => room.subscribe(() => {}) },
    [state, room, source],
  );
}
