/*
 * Declares the main window's size limits, hidden title bar and kept bounds.
 */
import { defineWindow } from '#app/runtime/index.ts';

export default defineWindow({
  width: 1280,
  height: 820,
  minWidth: 480,
  minHeight: 500,
  rememberBounds: true,
  title: 'Plenora',
  titleBarStyle: 'hidden',
  titleBarOverlay: { height: 40 },
});
