/*
 * Checks which steps a report offers, depending on the report and on the viewer's permissions. It
 * renders to an HTML string without a browser and reads the button texts from that in order, so
 * the order of the steps is tested too.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { PERMISSIONS } from '#backend/permission-names/index.ts';
import type { ServerReport } from '#backend/records/report.ts';
import { ServerReports } from '#storybook/src/components/app/servers/server-reports.tsx';

const target = { id: 'dan', name: 'Dan', kind: 'member' } as const;

// Each case gives a title, changes to the report, the viewer's permissions and the expected
// buttons. The last one has no `messageId`, so "Delete message" is missing there even with all
// permissions.
test.each<[string, Partial<ServerReport>, readonly string[], string[]]>([
  [
    'about a message, to who may do everything',
    { messageId: 'm' },
    PERMISSIONS,
    ['Delete message', 'Time out 1 hour', 'Remove', 'Ban', 'Dismiss'],
  ],
  ['to who may only time out', { messageId: 'm' }, ['can_timeout'], ['Time out 1 hour', 'Dismiss']],
  ['about who has left', { target: { ...target, kind: 'gone' } }, PERMISSIONS, ['Ban', 'Dismiss']],
])('a report %s offers what can be done', (_, more, can, steps) => {
  // `more` comes last so that a case can replace `target` as a whole.
  const report = { id: 'r', target, reporter: { name: 'Bob' }, reason: 'spam', at: 1, ...more };
  const rows = [report as ServerReport];
  const html = renderToStaticMarkup(<ServerReports rows={rows} can={can} onStep={() => {}} />);
  // The lazy `.*?` stops at the first closing tag, which keeps neighbouring buttons apart. The
  // tags are then cut away, leaving the labels.
  const buttons = [...html.matchAll(/<button.*?<\/button>/g)];
  expect(buttons.map(([button]) => button.replace(/<[^>]+>/g, ''))).toEqual(steps);
});
