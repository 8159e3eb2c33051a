/** How wide the columns of the frame are. The person drags them, and finds them so again. */
import { getPrefs, previewPrefs, savePrefs, usePref } from '#src/voice-prefs.ts';

export const PANELS = {
  navigation: { defaultWidth: 240, min: 200, max: 400 },
  members: { defaultWidth: 248, min: 200, max: 400 },
  side: { defaultWidth: 420, min: 320, max: 640 },
} as const;

export type PanelId = keyof typeof PANELS;

export function usePanelWidth(id: PanelId): number {
  const { defaultWidth, min, max } = PANELS[id];
  const stored = usePref(({ panelWidths }) => panelWidths[id]) ?? defaultWidth;
  return Math.min(max, Math.max(min, stored));
}

/** While an edge is dragged its width only shows; it is kept once that is over. */
export function setPanelWidth(id: PanelId, width: number, done: boolean) {
  const patch = { panelWidths: { ...getPrefs().panelWidths, [id]: width } };
  if (done) savePrefs(patch);
  else previewPrefs(patch);
}
