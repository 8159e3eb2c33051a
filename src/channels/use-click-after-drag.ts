import { useRef } from 'react';

/** The browser makes a click of every release, also where a drag ends. */
export function useClickAfterDrag() {
  const wasDragged = useRef(false);
  return {
    dragged() {
      wasDragged.current = true;
      // A drag that ends beside its row brings no click.
      addEventListener('pointerup', () => setTimeout(() => (wasDragged.current = false)), {
        once: true,
      });
    },
    hold(click: { stopPropagation(): void; preventDefault(): void }) {
      if (!wasDragged.current) return;
      click.stopPropagation();
      click.preventDefault();
    },
  };
}
