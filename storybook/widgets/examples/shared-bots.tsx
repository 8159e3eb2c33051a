/*
 * Shows a bot being shared, added, listed and looked back on. `FERN` and `card` feed the
 * shared-bot cards, `member` the two bot lists, and `turn` the activity report. The examples vary
 * these by spreading them and overriding single fields. Invitations go through `invite`, whose
 * result is fixed, and the remaining callbacks do nothing.
 */
import { BotActivity } from '#storybook/src/components/app/bot-activity/bot-activity.tsx';
import { OwnBots } from '#storybook/src/components/app/conversations/own-bots.tsx';
import { SettingsBots } from '#storybook/src/components/app/settings/settings-bots.tsx';
import { ShareBotDialog } from '#storybook/src/components/app/share-bot/share-bot-dialog.tsx';
import { ShareWithFriends } from '#storybook/src/components/app/share-bot/share-with-friends.tsx';
import { SharedBotCard } from '#storybook/src/components/app/share-bot/shared-bot-card.tsx';
import { Behind } from '#storybook/widgets/behind.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const nothing = () => {};
/**
 * Reports one person reached and one passed over whoever was chosen, so both counts appear in the
 * result.
 */
const invite = async () => ({ sent: 1, skipped: 1 });

const FERN = {
  name: 'Fern',
  face: 'frost',
  by: 'Lena Brandt',
  job: 'Reminds whoever waters next, the evening before.',
  routing: true,
  connectors: ['Linear', 'Notion', 'Figma', 'GitHub'],
  routines: [{ time: '19:00', text: 'Remind whoever waters tomorrow' }],
};

/**
 * Comes first in each card's props, so a later `added` turns the false here into true. `bot` is
 * not included, because it differs: the failing link passes null instead of `FERN`.
 */
const card = {
  adding: false,
  added: false,
  onAdd: nothing,
  onOpenChat: nothing,
  onDismiss: nothing,
};
/**
 * `as const` keeps `bot` as the literal true and the texts as literals, where a plain object would
 * widen them to boolean and string. The seed repeats the `face` of `FERN`.
 */
const member = { name: 'Fern', bot: true, seed: 'frost' } as const;
/**
 * Months count from zero, so 4 is May. The turns, the decision and the routine's due time all use
 * this one moment.
 */
const AT = Date.UTC(2026, 4, 12, 9, 30);

/**
 * Also the base for the second turn in the report. That copy needs its own id, and takes a new
 * kind, a status of 'error' and a message, while the text, tools and approvals are carried over.
 * The spread is shallow, so both turns share the same `tools` and `approvals` arrays. Its 2 hops
 * stay below the report's `max_hops` of 6.
 */
const turn = {
  id: 'turn',
  at: AT,
  bot: 'Fern',
  where: 'watering-rota',
  kind: 'turn',
  for: 'Lena Brandt',
  hops: 2,
  limited: true,
  status: 'done',
  text: 'It is your turn, Maud.',
  tools: [{ status: 'done', tool: 'read', arg: 'rota.txt', output: 'Maud, Noah, Ingrid' }],
  approvals: [{ status: 'approved', what: 'Write to Maud' }],
};

/**
 * The decision's scores cover both ends and the space between: `react` is 0, `say` is 1, and
 * `quiet` at 0.456 has more digits than a whole percentage can show. `SettingsBots` is drawn with
 * one paused bot and then with an empty list, where `onMake` is supplied as well. The bot in the
 * report is paused, not ready and owes a report, so several conditions are visible at once, and
 * its list of pull requests is empty.
 */
export const examples: Examples = {
  'A shared bot': () => (
    <div className="w-95 max-w-full">
      <SharedBotCard {...card} bot={FERN} />
    </div>
  ),
  'A bot that was added': () => (
    <div className="w-95 max-w-full">
      <SharedBotCard {...card} bot={FERN} added onInvite={invite} />
    </div>
  ),
  'A bot link that fails': () => <SharedBotCard {...card} bot={null} />,
  'Sharing a bot': () => (
    <Behind label="Share Fern">
      {(onClose) => (
        <ShareBotDialog
          name="Fern"
          link="http://127.0.0.1:4321/b/h0Q2"
          onCopy={async () => {}}
          onInvite={invite}
          onClose={onClose}
        />
      )}
    </Behind>
  ),
  'Sharing with friends': () => (
    <div className="w-95 max-w-full">
      <ShareWithFriends name="Fern" onInvite={invite} />
    </div>
  ),
  'Your bots': () => (
    <div className="w-60 max-w-full">
      <OwnBots
        bots={[{ id: 'fern', member, where: '#watering-rota, Harbour Lane' }]}
        onBot={nothing}
      />
    </div>
  ),
  'Bots in the settings': () => (
    <div className="grid w-148 max-w-full gap-4">
      <SettingsBots
        bots={[{ id: 'fern', member, where: '#watering-rota', paused: true }]}
        onOpen={nothing}
      />
      <SettingsBots bots={[]} onOpen={nothing} onMake={nothing} />
    </div>
  ),
  'What bots have done': () => (
    <div className="flex h-80 w-180 max-w-full flex-col">
      <BotActivity
        report={{
          max_hops: 6,
          turns: [
            turn,
            { ...turn, id: 'hand-off', kind: 'hand-off', status: 'error', error: 'Busy' },
          ],
          decisions: [
            {
              _id: 'decision',
              at: AT,
              why: 'A question for nobody',
              where: 'watering-rota',
              model: 'gpt-6-luna',
              emoji: '🌱',
              bots: [
                {
                  key: 'fern',
                  name: 'Fern',
                  quiet: 0.456,
                  react: 0,
                  say: 1,
                  annoyance: 0.1,
                  outcome: 'say',
                },
              ],
            },
          ],
          bots: [
            {
              key: 'fern',
              name: 'Fern',
              role: 'staying',
              where: 'watering-rota',
              paused: true,
              ready: false,
              owes_report: true,
              routines: [{ text: 'Remind', due_at: AT, paused: true }],
              pull_requests: [],
            },
          ],
        }}
      />
    </div>
  ),
};
