/*
 * Sorts an activity report into four tabs: turns between bots, other turns, decisions, and the
 * bots grouped under their leads. Everything is worked out anew from the report on each render;
 * only the open tab is state, and the Tabs component holds it. A single list of tabs feeds both
 * the triggers and the panels, so the two can't drift apart.
 */
import type { ReactNode } from 'react';
import type { ActiveBot, ActivityReport } from '#backend/records/bot-activity.ts';
import {
  BotLine,
  DecisionRow,
  TurnRow,
} from '#storybook/src/components/app/bot-activity/activity-rows.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';

/** What bots have been doing, from each side. */
export function BotActivity({ report }: { readonly report: ActivityReport }) {
  const { max_hops: max, bots, turns, decisions } = report;
  // This filter and the next are exact opposites, so each turn lands in one tab and no more. A
  // kind that is new to this code goes to the bot-to-bot side.
  const own = turns.filter(({ kind }) => kind === 'turn');
  const between = turns.filter(({ kind }) => kind !== 'turn');
  // These are the same objects as in bots, which the grouping below relies on when it compares a
  // bot's lead with ===.
  const leads = bots.filter(({ lead }) => lead === undefined);
  // Coordinators of several projects may have one name.
  const leadOf = ({ lead, where }: ActiveBot) => {
    // A bot knows its lead by name only. With two leads called Ada, in #a and #b, a bot in #b goes
    // to the second; one in #c matches neither place and goes to the first. A lead has no lead
    // name itself, so nothing matches and it isn't listed beneath itself.
    const named = leads.filter(({ name }) => name === lead);
    return named.find((bot) => bot.where === where) ?? named[0];
  };
  // The values tie each trigger to its panel, and "between" is also named as the default below, so
  // renaming it means changing both.
  const tabs: { value: string; label: string; content: ReactNode }[] = [
    {
      value: 'between',
      label: `Bot to bot (${between.length})`,
      content: between.map((turn) => <TurnRow key={turn.id} turn={turn} max={max} />),
    },
    {
      value: 'turns',
      label: `Turns and tools (${own.length})`,
      content: own.map((turn) => <TurnRow key={turn.id} turn={turn} max={max} />),
    },
    {
      value: 'decisions',
      label: `Decisions (${decisions.length})`,
      content: decisions.map((each) => <DecisionRow key={each._id} decision={each} />),
    },
    {
      value: 'bots',
      label: 'Coordinators and threads',
      content: leads.map((bot) => (
        <div key={bot.key} className="border-b py-1">
          <BotLine bot={bot} />
          <div className="ps-6">
            {bots
              .filter((other) => leadOf(other) === bot)
              .map((led) => (
                <BotLine key={led.key} bot={led} />
              ))}
          </div>
        </div>
      )),
    },
  ];
  return (
    <Tabs defaultValue="between" className="min-h-0 flex-1 gap-0">
      <TabsList variant="line" className="px-4 max-sm:flex-wrap" aria-label="Agent activity">
        {tabs.map(({ value, label }) => (
          <TabsTrigger key={value} value={value}>
            {label}
          </TabsTrigger>
        ))}
      </TabsList>
      {tabs.map(({ value, content }) => (
        <TabsContent key={value} value={value} className="min-h-0 flex-1 overflow-y-auto">
          {content}
        </TabsContent>
      ))}
    </Tabs>
  );
}
