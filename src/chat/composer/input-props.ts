/** What the fields of a composer have in common. */
import type { ClipboardEvent, KeyboardEvent, Ref } from 'react';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

export type ComposerInputHandle = {
  focus: () => void;
  /** Leads back to where the person was writing. */
  goOn: () => void;
  /** Writes at the caret. */
  insert: (text: string) => void;
};

export type ComposerInputProps = {
  ref: Ref<ComposerInputHandle>;
  channelId: string;
  text: string;
  onTextChange: (text: string) => void;
  /** Carries a chosen command out, and tells whether it did. `rest` is what stands behind it. */
  onRun: (insert: string, rest: string) => boolean;
  onSubmit: () => void;
  /** Keys that the field has no use for. */
  onKeyDown: (event: KeyboardEvent) => void;
  onFiles: (files: File[]) => void;
  mentionables: readonly MemberLook[];
  isServer: boolean;
  placeholder: string;
  label: string;
  disabled: boolean;
  maxLength: number;
};

/**
 * Pasted files are attached, and nothing of them is written. Where words were copied, as from cells of a
 * spreadsheet, the picture of them that comes along isn't meant.
 */
export function takeFiles(event: ClipboardEvent, onFiles: (files: File[]) => void) {
  const files = [...event.clipboardData.files];
  if (!files.length || hasWords(event.clipboardData.getData('text/html'))) return;
  event.preventDefault();
  event.stopPropagation();
  onFiles(files);
}

const hasWords = (html: string) =>
  !!new DOMParser().parseFromString(html, 'text/html').body.textContent?.trim();
