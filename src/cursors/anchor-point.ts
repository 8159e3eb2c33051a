type Point = { x: number; y: number };

/** Where a bot's cursor stands that works at "message:<id>" or "card:<id>", if that shows in the pane. */
export function anchorPoint(pane: Element, target: string): Point | undefined {
  const [, kind, id = ''] = /^(message|card):(.+)$/s.exec(target) ?? [];
  if (!kind) return;
  const element =
    kind === 'message'
      ? pane.ownerDocument.getElementById(`message-${id}`)
      : pane.querySelector(`[data-card="${CSS.escape(id)}"]`);
  if (!element) return;

  const box = element.getBoundingClientRect();
  return paneFraction(
    pane,
    kind === 'message'
      ? // Beside the end of its first words, on the last line.
        {
          x: box.left + Math.min(box.width * 0.6, 360),
          y: box.bottom - Math.min(box.height / 2, 12),
        }
      : { x: box.left + box.width * 0.7, y: box.top + box.height * 0.6 },
  );
}

/** A point of the window as fractions of the pane; nothing when it lies outside. */
export function paneFraction(pane: Element, { x, y }: Point): Point | undefined {
  const box = pane.getBoundingClientRect();
  if (!box.width || !box.height) return;
  const point = { x: (x - box.left) / box.width, y: (y - box.top) / box.height };
  return [point.x, point.y].every((part) => part >= 0 && part <= 1) ? point : undefined;
}
