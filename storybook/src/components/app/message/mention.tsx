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
import {
  HoverCard,
  HoverCardContent,
  HoverCardTrigger,
} from '#storybook/src/components/ui/hover-card.tsx';
import { createHoverCardController } from '#weftkit/core/components/hover-card/hover-card.ts';

type Cards = {
  controller: ReturnType<typeof createHoverCardController>;
  /** Whether anything is known of somebody of that name. */
  has: (name: string) => boolean;
};

export const MentionCardsContext = createContext<Cards | undefined>(undefined);

type MentionCardsProps = {
  /** The profile card of a name, or nothing. */
  card: (name: string) => ReactNode;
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
    () => ({ controller, has: (name: string) => !!newest.current(name) }),
    [controller],
  );
  return (
    <MentionCardsContext value={cards}>
      {children}
      <HoverCard controller={controller} delay={350} closeDelay={150}>
        <HoverCardContent side="top" align="start" aria-label="Profile card" className="p-0">
          {({ payload }) => (typeof payload === 'string' ? card(payload) : null)}
        </HoverCardContent>
      </HoverCard>
    </MentionCardsContext>
  );
}

export const PILL = 'rounded-xs bg-mention px-1 py-px font-medium text-mention-foreground';

/** `name` is without the at sign, the children are what was written. */
export function Mention({ name, children }: { name: string; children?: ReactNode }) {
  const cards = use(MentionCardsContext);
  if (!cards?.has(name)) return <span className={PILL}>{children}</span>;

  const open = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault();
    cards.controller.open({ payload: name, anchor: event.currentTarget });
  };
  return (
    <HoverCardTrigger
      controller={cards.controller}
      payload={name}
      href={`#@${encodeURIComponent(name)}`}
      aria-label={`@${name}`}
      onClick={open}
      className={`${PILL} transition-[filter] hover:brightness-95 data-open:brightness-95`}
    >
      {children}
    </HoverCardTrigger>
  );
}
