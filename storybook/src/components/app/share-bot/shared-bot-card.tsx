/** What somebody sees who opens the link to a bot, before and after they have added it. */
import type { ReactNode } from 'react';
import type { SharedBot } from '#backend/records/bot.ts';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import { Loading } from '#storybook/src/components/app/servers/join-card.tsx';
import {
  type InviteByMail,
  ShareWithFriends,
} from '#storybook/src/components/app/share-bot/share-with-friends.tsx';
import { SheetTitle } from '#storybook/src/components/app/sign-in/dawn-sheet.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';

/**
 * Applies to connectors and routines alike, as both go through `list`.
 */
const SHOWN = 3;

/** A few in full, the rest by their number. */
export function list(entries: readonly string[]): string {
  // Zero or negative when everything fits, and then no number is added. Five entries leave 2,
  // giving "a, b, c and 2 more"; three give "a, b, c", and none an empty string.
  const rest = entries.length - SHOWN;
  const shown = entries.slice(0, SHOWN).join(', ');
  return rest > 0 ? `${shown} and ${rest} more` : shown;
}

/**
 * The caller holds all progress: it moves the card on by changing `bot`, `adding`, `added` and
 * `signIns`, and the card only reports presses.
 */
type SharedBotCardProps = {
  /** Nothing until it is known, null when the link doesn't work. */
  readonly bot: SharedBot | null | undefined;
  /**
   * Disables both buttons of the offer and changes the label of the first, which stays focusable
   * so that the focus isn't lost during the wait.
   */
  readonly adding: boolean;
  readonly added: boolean;
  /** Where to sign in to what the added bot connects to. */
  readonly signIns?: ReactNode;
  readonly onAdd: () => void;
  /**
   * Left out, the section for sharing with friends doesn't appear once the bot is added.
   */
  readonly onInvite?: InviteByMail | undefined;
  readonly onOpenChat: () => void;
  /**
   * Serves two places: "Go home" for a link that doesn't work, and "Not now" on the offer.
   */
  readonly onDismiss: () => void;
};

/**
 * Picks one of four views in a fixed order: dead link, loading, added, offered. Each later step
 * relies on the earlier ones having returned.
 */
export function SharedBotCard(props: SharedBotCardProps) {
  const { bot, added, signIns, onDismiss } = props;
  // Has to come before the loading check, which null would pass as well, leaving a dead link to
  // look as if it were still loading.
  if (bot === null) {
    return (
      <>
        <SheetTitle title="This bot link doesn't work">
          Ask whoever shared it for a new link.
        </SheetTitle>
        <Button size="lg" variant="outline" autoFocus onClick={onDismiss}>
          Go home
        </Button>
      </>
    );
  }
  if (!bot) return <Loading label="Loading bot" />;
  // Sign-ins alone are enough for the second view, even while `added` is false. Past the two
  // checks above `bot` is a real record, and passing it again after the spread gives both views
  // that narrower type.
  return added || signIns ? <Added {...props} bot={bot} /> : <Offered {...props} bot={bot} />;
}

/**
 * A bot without a face gets its avatar from its name, so bots that share a name and have no face
 * share a seed.
 */
const Face = ({ bot: { face, name } }: { readonly bot: SharedBot }) => (
  <span className="mb-4.5 grid size-14 place-items-center rounded-2xl bg-mention">
    <BotAvatar seed={face ?? name} live />
  </span>
);

/**
 * The intersection removes null and undefined from `bot`, so the views below can read its fields
 * without checking.
 */
type CardProps = SharedBotCardProps & { readonly bot: SharedBot };

/**
 * The name of the bot and of whoever shared it stand in `bdi` where they meet other text or form
 * the title, so that a right-to-left name doesn't reorder what is around it.
 */
const Offered = ({ bot, adding, onAdd, onDismiss }: CardProps) => (
  <>
    <Face bot={bot} />
    <p className="wrap-anywhere text-muted-foreground text-read">
      <bdi>{bot.by}</bdi> shared a bot
    </p>
    <SheetTitle title={<bdi>{bot.name}</bdi>}>
      <span className="line-clamp-6">{bot.job}</span>
    </SheetTitle>
    <Content bot={bot} />
    <p className="wrap-anywhere mb-5 text-pretty text-muted-foreground text-note">
      {bot.by} made this bot, not Plenora. You get your own copy, without {bot.by}'s sign-ins or
      memory.
    </p>
    <div className="flex flex-col gap-2">
      <Button
        size="lg"
        autoFocus
        data-agent-confirm="Adds this bot, which can do daily work in your name"
        disabled={adding}
        focusableWhenDisabled
        onClick={() => onAdd()}
      >
        {adding && <QuietSpinner />}
        {adding ? 'Adding…' : 'Add bot'}
      </Button>
      <Button size="lg" variant="ghost" disabled={adding} onClick={() => onDismiss()}>
        Not now
      </Button>
    </div>
  </>
);

/**
 * Tells what comes along with the bot, one row per kind, and leaves out kinds it doesn't have. A
 * routine reads as its time and text, such as "09:00 Sum up the news", and from the fourth on they
 * are only counted.
 */
function Content({ bot }: { readonly bot: SharedBot }) {
  const { name, connectors, routing, routines } = bot;
  // A kind that is absent leaves a falsy value here, such as 0 for no connectors, and the filter
  // drops it. Each term occurs once, which makes it fit to be the key.
  const rows = [
    connectors.length && {
      term: 'Connects to',
      text: `${list(connectors)}. You sign in with your own accounts.`,
    },
    routing && { term: 'Routing', text: 'Your own copy of its custom router and instructions' },
    routines.length && {
      term: 'Each day',
      text: list(routines.map(({ time, text }) => `${time} ${text}`)),
    },
  ].filter((row) => !!row);
  // The comparison matters: a bare `rows.length` would make React print "0" for a bot that brings
  // nothing, where false prints nothing.
  return (
    rows.length > 0 && (
      <ul aria-label={`What comes with ${name}`} className="mb-4 divide-y divide-border border-y">
        {rows.map(({ term, text }) => (
          <li key={term} className="flex flex-wrap gap-x-3 py-2.5 text-note">
            <span className="w-24 shrink-0 font-medium">{term}</span>
            <span className="wrap-anywhere min-w-40 flex-1 text-muted-foreground">{text}</span>
          </li>
        ))}
      </ul>
    )
  );
}

/**
 * With sign-ins to do, the text points to them and they stand above the sharing form. "Open chat"
 * is there in either case and takes the focus, so signing in can wait.
 */
const Added = ({ bot, signIns, onInvite, onOpenChat }: CardProps) => (
  <>
    <Face bot={bot} />
    <SheetTitle title={`${bot.name} is yours`}>
      {signIns
        ? "Sign in to what it uses, with your own accounts. You can also do this later, from the bot's card."
        : "It's in your direct messages, ready for its first job."}
    </SheetTitle>
    {signIns}
    {onInvite && (
      <section className="mb-5 flex min-w-0 flex-col gap-2.5 rounded-xl p-4 inset-ring inset-ring-border">
        <h2 className="flex flex-wrap gap-x-2 font-medium text-note">
          Share it with friends
          <span className="wrap-anywhere min-w-0 font-normal text-muted-foreground">Optional</span>
        </h2>
        <ShareWithFriends name={bot.name} onInvite={onInvite} />
      </section>
    )}
    <Button size="lg" autoFocus onClick={() => onOpenChat()}>
      Open chat
    </Button>
  </>
);
