/*
 * Checks that a stored text enters a Yjs document only once, even from two pages, and that a
 * document knows which texts were saved from it.
 */
import { expect, test } from 'vitest';
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs';
import { seedDocument } from '#common/card-text/card-document.ts';
import { createSavedTexts, noteSaved } from '#common/card-text/saved-texts.ts';

test('a text that two pages put into the document stands there once', () => {
  const [one, two] = [new Doc(), new Doc()];
  for (const doc of [one, two]) seedDocument(doc, '# Title\n\nWith [@Ada](person:u1)');
  // The stored text may be another one by the time the page is asked again.
  seedDocument(one, 'Another text');
  // The title is deleted in one document only. After both updates, it has to be gone from both and
  // the paragraph has to stand there once, which fails if each seed counts as content of its own.
  one.getXmlFragment('detail').delete(0, 1);
  applyUpdate(one, encodeStateAsUpdate(two));
  applyUpdate(two, encodeStateAsUpdate(one));
  for (const doc of [one, two]) {
    expect(doc.getXmlFragment('detail').toString()).toMatch(
      /^<paragraph>With <reference [^>]*><\/reference><\/paragraph>$/,
    );
  }
});

test('a document knows which stored texts are its own', () => {
  const doc = new Doc();
  seedDocument(doc, 'stored');
  const texts = createSavedTexts(doc, 'changed while nobody looked');
  expect([texts.has('stored'), texts.has('changed while nobody looked')]).toEqual([true, false]);
  let heard = 0;
  const leave = texts.watch(() => heard++);
  // Heard once. The next note comes after leaving, so the count stays at 1, while "stored" is
  // still known beside the newer text.
  noteSaved(doc, 'written here');
  leave();
  noteSaved(doc, 'unheard');
  expect([texts.has('written here'), texts.has('stored'), heard]).toEqual([true, true, 1]);
  // One from before anybody noted anything says nothing against the stored text.
  expect(createSavedTexts(new Doc(), 'old').has('old')).toBe(true);
});
