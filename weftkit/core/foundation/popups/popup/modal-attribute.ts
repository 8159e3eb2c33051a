/** The `modal` option as the text of an attribute. */
import type { ModalSetting } from '#weftkit/core/foundation/popups/popup/behavior.ts';

export function modalAttribute(text: string | null): ModalSetting | undefined {
  if (text === null) return undefined;
  if (text === 'pointer' || text === 'trap-focus') return text;
  return text !== 'false';
}

/** For popups that always keep the focus, or never. */
export function pointerModalAttribute(text: string | null): boolean | 'pointer' | undefined {
  const modal = modalAttribute(text);
  return modal === 'trap-focus' ? true : modal;
}
