/** A look behind the bots, for whoever wants to know why they did what they did. */
import { useEffect, useEffectEvent, useState } from 'react';
import { Link } from 'wouter';
import { useLeaveForSettings } from '#src/join/link-screens.tsx';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { BotActivity } from '#storybook/src/components/app/bot-activity/bot-activity.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useNow } from '#storybook/src/hooks/use-now.ts';
import { copyText } from '#storybook/src/lib/copy-text.ts';
import { clockTime } from '#storybook/src/lib/format-time.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * One pace for both the polling and the clock, so that the time shown in the header moves along
 * with the report.
 */
const POLL_MS = 3_000;

export function DevWindow() {
  useLeaveForSettings();
  const { data: report, status, refetch } = useQuery('debug.activity', { limit: 200 });
  const [live, setLive] = useState(true);
  // Follows the same switch as the polling: the hook is told when the person pauses.
  const now = useNow(POLL_MS, live);

  // Lets the timer call the refetch of the latest render without the effect depending on it. As a
  // dependency, a refetch that changed between renders would restart the interval each time.
  const look = useEffectEvent(() => void refetch());
  // Pausing clears the timer through the cleanup, and leaving the window does the same. After
  // resuming, the first new report is asked for only when a whole interval of three seconds has
  // passed, since setInterval doesn't fire at once.
  useEffect(() => {
    if (!live) return;
    const timer = setInterval(() => look(), POLL_MS);
    return () => clearInterval(timer);
  }, [live]);

  // Copies the report as last fetched, indented by two spaces. The button stays disabled until
  // there is a report, and the toast waits for the copying, so a failed copy shows no success.
  async function copy() {
    try {
      await copyText(JSON.stringify(report, null, 2));
      toast('Copied as JSON');
    } catch {
      // The text is still on the page.
    }
  }

  return (
    <main className="flex h-full flex-col bg-background">
      <header className="flex min-h-12 flex-wrap items-center gap-x-3 gap-y-1 border-b px-4 py-2 [-webkit-app-region:drag] [&_:is(a,button)]:[-webkit-app-region:no-drag]">
        <Link href="/" className="text-muted-foreground text-note hover:text-foreground">
          ← Back
        </Link>
        <h1 className="font-semibold text-title">Agent activity</h1>
        <p className="me-auto text-muted-foreground text-note tabular-nums">
          {status === 'error'
            ? "Can't load"
            : report
              ? `${report.bots.length} bots · updated ${clockTime(now)}`
              : 'Loading…'}
        </p>
        <Button variant="outline" size="sm" onClick={() => setLive(!live)}>
          {live ? 'Pause' : 'Resume'}
        </Button>
        <Button variant="outline" size="sm" disabled={!report} onClick={() => void copy()}>
          Copy JSON
        </Button>
      </header>
      {report && <BotActivity report={report} />}
    </main>
  );
}
