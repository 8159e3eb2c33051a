/*
 * Pins down which texts create a bot and how they split into prefix, model and job. Matching is
 * partial, so each row checks just the keys it lists.
 */
import { expect, test } from 'vitest';
import { botCreationDraft, botSessionFrom } from '#common/texts/bot-draft.ts';

test.each([
  ['/bot', { job: '', prefix: '/bot ' }],
  ['  /BOT fast', { job: '', prefix: '  /BOT fast ' }],
  ['/bot expert build it', { job: 'build it', prefix: '/bot expert ' }],
  ['/bot --model a/b sort mail', { job: 'sort mail', model: 'a/b', prefix: '/bot ' }],
  ['/bot --model default sort', { job: 'sort', model: undefined, modelChosen: true }],
  ['/bot --ttl 2h sort', { job: 'sort', prefix: '/bot --ttl 2h ' }],
  ['/bot dismissal notes', { job: 'dismissal notes' }],
  ['/bot remix @Fern for roses', { inheritFrom: 'Fern' }],
])('%s makes a bot', (text, session) => {
  expect(botSessionFrom(text)).toMatchObject(session);
});

test.each([
  '/bots',
  'a /bot',
  '/bot --model a --model b c',
  '/bot --model',
  '/bot --other x y',
  '/bot dismiss Fern',
  '/bot FORGET',
])('%s makes none', (text) => {
  expect(botSessionFrom(text)).toBeUndefined();
});

// Once a model is chosen, REMIX isn't tried, so "remix Fern" stays in the job and no `inheritFrom`
// appears.
test('a model belongs behind the mode, and keeps the name of a remix out', () => {
  // "/bot " and "fast " take five characters each, so a flag would go in at 10.
  expect(botCreationDraft('/bot fast sort')?.insertAt).toBe(10);
  expect(botCreationDraft('/bot --model a remix Fern')).toEqual({
    model: 'a',
    range: [5, 15],
    insertAt: 5,
    job: 'remix Fern',
  });
});
