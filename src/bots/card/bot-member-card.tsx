/** A bot's card, with all that the person may do with the bot. */
import type { ReactNode } from 'react';
import type { RoomBot } from '#backend/records/bot.ts';
import { remixBot } from '#src/bots/card/remix-bot.ts';
import { useFiles } from '#src/bots/card/use-files.ts';
import { mayMakeBots } from '#src/bots/may-make-bots.ts';
import { saveDownload } from '#src/bots/save-download.ts';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { sayError, succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useSlow } from '#src/lib/use-slow.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { entryOf, offer } from '#src/workspace/features.ts';
import { usePlace } from '#src/workspace/place.ts';
import { roomHere } from '#src/workspace/place-store.ts';
import type { ScreenLoans } from '#src/workspace/regions.ts';
import { BotCard, type BotCardProps } from '#storybook/src/components/app/bot-card/bot-card.tsx';
import { ProfileCard } from '#storybook/src/components/app/people/profile-card.tsx';
import { useClosePopover } from '#storybook/src/components/ui/popover.tsx';
import { botFaces } from '#storybook/src/lib/look/bot-faces.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * What is given as `otherwise` is shown for a member that is no bot.
 */
type BotMemberCardProps = { id: string; member: MemberLook; otherwise?: ReactNode };

/**
 * Looks the bot up among those of the current room and shows its full card if it is found there,
 * or else a plain profile.
 */
export function BotMemberCard({ id, member, otherwise }: BotMemberCardProps) {
  // Without a room the query stays disabled, so the empty string is never asked for.
  const room = usePlace(roomHere) ?? '';
  const { data: bots } = useQuery('bots.list', { room }, { enabled: !!room && !!member.bot });
  // Must stay below the hooks, which have to run for people as well as for bots.
  if (!member.bot) return otherwise;
  const bot = bots?.find((each) => each.id === id);
  if (bot) {
    return (
      <KeptTexts of={id}>
        <Card bot={bot} member={member} />
      </KeptTexts>
    );
  }
  // An undefined list means that the bots aren't known yet, or couldn't be loaded, so nothing is
  // claimed then. Only a list that lacks this bot shows it as dismissed and asleep.
  const lines = bots ? ['Dismissed from this channel'] : [];
  return <ProfileCard member={bots ? { ...member, mood: 'asleep' } : member} lines={lines} />;
}

/**
 * Stands in where no feature lends screens, so that the card can make the same call either way.
 */
const NO_LOANS: ScreenLoans['useLentUntil'] = () => undefined;

/**
 * Gathers the bot's data and hands BotCard a callback for each thing the person may do. What a
 * missing feature or right rules out is left undefined or not passed at all.
 */
function Card({ bot, member }: { bot: RoomBot; member: MemberLook }) {
  const { id: key, canEditModel, canReadFiles } = bot;
  // A failed refetch doesn't hide memories that are there: the problem is told only when there is
  // no data.
  const memory = useQuery('bots.memories', { key });
  const routines = useQuery('bots.routines', { key });
  const models = useQuery('bots.models');
  const { files, problem, load } = useFiles(key);
  const mayMake = usePlace(mayMakeBots);
  const loans = entryOf('screenLoans', 'lend');
  // Which features there are never changes.
  const lentUntil = (loans?.useLentUntil ?? NO_LOANS)(key);
  const close = useClosePopover();
  // Closes the card only after the call has succeeded; after a failure it stays open for another
  // try.
  const closeAfter = async (call: Promise<unknown>) => {
    if (await succeeds(call)) close();
  };
  const [messageBot, openBotComputer] = [offer('messageBot'), offer('openBotComputer')];

  // The plain card is shown until all three queries have ended their loading or useSlow gives
  // true, whichever is first. After that the full card comes even with parts missing.
  const slow = useSlow();
  // Each section that joined later would move the buttons from under the pointer.
  if (!slow && [memory, routines, models].some(({ loading }) => loading)) {
    return <ProfileCard member={member} lines={[`Made by ${bot.by}`]} />;
  }
  return (
    <BotCard
      id={key}
      name={bot.name}
      mood={member.mood}
      prompt={bot.task ?? bot.prompt}
      personality={bot.personality}
      by={bot.by}
      mode={bot.mode}
      paused={bot.paused}
      expiresAt={bot.expires_at}
      face={bot.face}
      previews={bot.previews ?? []}
      sections={<Entries of="botCard" bot={bot} />}
      routines={routines.data}
      memory={memory.data}
      memoryProblem={memory.error && !memory.data ? sayError(memory.error) : undefined}
      lentUntil={lentUntil}
      onMessage={messageBot && bot.canMessage ? () => closeAfter(messageBot(key)) : undefined}
      onLendScreen={loans && ((on) => succeeds(loans.lend(key, on)))}
      onOpenComputer={
        openBotComputer &&
        (() => {
          // Closes first and waits for nothing, unlike closeAfter.
          close();
          openBotComputer(key);
        })
      }
      {...(canEditModel && changesOf(bot, closeAfter))}
      {...(canReadFiles && {
        files,
        filesProblem: problem,
        onShowFiles: load,
        onDownload: (path) => saveDownload(rpc.bots.file({ key, path })),
        onDownloadAll: () => saveDownload(rpc.bots.archive({ key })),
      })}
      {...(canReadFiles &&
        mayMake && {
          // The card closes only once the remix has come through; if it throws, the line that
          // closes isn't reached.
          onRemix: async (job) => {
            await remixBot(bot, job);
            close();
          },
        })}
    />
  );
}

/** What those do who may change the bot. */
function changesOf(
  bot: RoomBot,
  closeAfter: (call: Promise<unknown>) => Promise<unknown>,
): Partial<BotCardProps> {
  // The bot's home goes before the channel of this record when it is set up again.
  const { id: key, name, home, channel_id } = bot;
  const [setUpBot, shareBot] = [offer('setUpBot'), offer('shareBot')];
  return {
    onEdit: setUpBot && (() => closeAfter(setUpBot(home ?? channel_id, name))),
    onShare: shareBot && (() => succeeds(shareBot(bot))),
    // Doesn't close the card itself, and gives its own words for a failure.
    onDismiss: () => void succeeds(rpc.bots.remove({ key }), "Couldn't dismiss it."),
    async onFace(face) {
      // The shared face changes only once the backend has accepted it, so a refused face never
      // shows as set.
      if (await succeeds(rpc.bots.setFace({ key, face }))) botFaces.set(key, face);
    },
    // Without an id the field is left out of the request altogether, which then names only the
    // bot.
    onForget: (id) => succeeds(rpc.bots.forget({ key, ...(id && { id }) })),
    // Routines are addressed by their own id, not by the bot's key.
    onRoutinePause: (id, paused) => succeeds(rpc.bots.routinePause({ id, paused })),
    onRoutineDelete: (id) => succeeds(rpc.bots.routineDelete({ id })),
  };
}
