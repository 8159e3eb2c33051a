/** What names a toast: the parts that show its title and its description. */
import type { ToastContext } from '#weftkit/core/components/toast/toast-state.ts';
import { applyAttrs } from '#weftkit/core/foundation/kernel/write-attributes.ts';

/** The part, unless screen readers are to skip it. */
export function labelPart(
  { element }: Pick<ToastContext, 'element'>,
  slot: 'title' | 'description',
  toastId: string,
) {
  const part = element(slot, toastId);
  return part && !part.hidden && part.ariaHidden !== 'true' ? part : undefined;
}

/** Writes them onto the toast itself, beside what it's rendered with. */
export function writeLabels(context: Pick<ToastContext, 'element'>, toastId: string) {
  const root = context.element('root', toastId);
  if (!root) return;
  const labels = {
    'aria-labelledby': labelPart(context, 'title', toastId)?.id,
    'aria-describedby': labelPart(context, 'description', toastId)?.id,
  };
  applyAttrs(root, labels, 'toast-labels');
}
