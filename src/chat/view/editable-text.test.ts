/*
 * Checks that links survive an edit of the plain names shown in their place. Each row gives the
 * stored text, the words after the edit and what is to be saved, with null where nothing changed.
 */
import { expect, test } from 'vitest';
import { editableText } from '#src/chat/view/editable-text.ts';

const ADA = '[@Ada](person:u1)';
const OTHER = '[@Ada](person:u3)';
const LEE = '[@Ada Lee](person:u2)';
const GARDEN = '[#garden](channel:c1)';

test.each([
  {
    text: `${ADA}, see ${GARDEN}`,
    to: 'Oh @Ada. See #garden!',
    saved: `Oh ${ADA}. See ${GARDEN}!`,
  },
  { text: `${ADA} and ${LEE}`, to: '@Ada Lee and @Ada', saved: `${LEE} and ${ADA}` },
  { text: ADA, to: '@Adam, not @Ada, nor @Ada', saved: `@Adam, not ${ADA}, nor @Ada` },
  // The same name may stand there without a link, or with another one.
  { text: `\`@Ada\` is ${ADA}`, to: '`@Ada` is @Ada!', saved: `\`@Ada\` is ${ADA}!` },
  { text: `${ADA} or ${OTHER}?`, to: 'or @Ada?', saved: `or ${OTHER}?` },
  { text: `${ADA}さん`, to: '@Adaさん、はい', saved: `${ADA}さん、はい` },
  { text: `${ADA}さん`, to: 'ね、@Adaさん、はい', saved: `ね、${ADA}さん、はい` },
  { text: `${ADA} ${GARDEN}`, to: '@Ada #garden', saved: null },
])('"$text" changed to "$to" keeps its links', ({ text, to, saved }) => {
  const { textOf } = editableText(text);
  expect(textOf(to)).toBe(saved);
  // A save that failed is tried again.
  expect(textOf(to)).toBe(saved);
});
