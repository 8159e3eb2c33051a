/** The names of people in a text, and the one profile card that they share. */
import {
  createContext,
  type MouseEvent,
  type ReactNode,
  use,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { PROFILE_POPOVER } from '#storybook/src/components/app/people/profile-card.tsx';
import {
  HoverCard,
  HoverCardContent,
  HoverCardTrigger,
} from '#storybook/src/components/ui/hover-card.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { createHoverCardController } from '#weftkit/core/components/hover-card/hover-card.ts';

type Cards = {
  controller: ReturnType<typeof createHoverCardController>;
  /** Whether anything is known of whom somebody called. */
  has: (called: string) => boolean;
};

export const MentionCardsContext = createContext<Cards | undefined>(undefined);

/** The profile card of a person or bot by their id, for texts outside of conversations. */
export const ProfileCards = createContext<(id: string) => ReactNode>(() => null);

type MentionCardsProps = {
  /** The profile card of a name, or of the id in a reference; or nothing. */
  card: (called: string) => ReactNode;
  children?: ReactNode;
};

export function MentionCards({ card, children }: MentionCardsProps) {
  const [controller] = useState(createHoverCardController);
  const newest = useRef(card);
  useEffect(() => {
    newest.current = card;
  });
  // Its texts are drawn again only for what they show.
  const cards = useMemo(
    () => ({ controller, has: (called: string) => !!newest.current(called) }),
    [controller],
  );
  return (
    <MentionCardsContext value={cards}>
      {children}
      <HoverCard controller={controller} delay={350} closeDelay={150}>
        <HoverCardContent
          side="top"
          align="start"
          aria-label="Profile card"
          className={`flex max-h-(--available-height) flex-col ${PROFILE_POPOVER}`}
        >
          {({ payload }) => (typeof payload === 'string' ? card(payload) : null)}
        </HoverCardContent>
      </HoverCard>
    </MentionCardsContext>
  );
}

export const PILL = 'rounded-xs bg-mention px-1 py-px font-medium text-mention-foreground';

/** `name` is without the at sign, the children are what was written. */
export const Mention = ({ name, children }: { name: string; children?: ReactNode }) => (
  <WithCard called={name} name={name} className={PILL}>
    {/* Whoever is called doesn't decide which way the words around run. */}
    <bdi>{children}</bdi>
  </WithCard>
);

type WithCardProps = { called: string; name: string; className?: string; children?: ReactNode };

/** Opens the card of whom it names, where there is one. */
export function WithCard({ called, name, className, children }: WithCardProps) {
  const cards = use(MentionCardsContext);
  if (!cards?.has(called)) return <span className={className}>{children}</span>;

  const open = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault();
    cards.controller.open({ payload: called, anchor: event.currentTarget });
  };
  return (
    <HoverCardTrigger
      controller={cards.controller}
      payload={called}
      href={`#@${encodeURIComponent(name)}`}
      aria-label={`@${name}`}
      onClick={open}
      // The middle button would follow the address, and leave the conversation.
      onAuxClick={(event) => event.preventDefault()}
      className={cn(
        'rounded-xs transition-[filter] hover:brightness-95 data-open:brightness-95',
        className,
      )}
    >
      {children}
    </HoverCardTrigger>
  );
}
