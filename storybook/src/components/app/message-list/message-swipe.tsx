/** Answers a message by a swipe of a finger across its row. */
import { Reply } from 'lucide-react';
import type { ReactNode } from 'react';
import { useMediaQuery } from '#storybook/src/hooks/use-media-query.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import {
  createSwipeActions,
  type OpenRow,
  type SwipeDraft,
  type SwipeSide,
} from '#weftkit/core/foundation/direct-manipulation/swipe-actions.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

/**
 * One state serves all rows under a root. `createSwipeActions` gets the names of both fields as
 * `key` and `draft`, so renaming one here means renaming it there too.
 */
type SwipeState = { open: OpenRow | null; swiping: SwipeDraft | null };

/** The share of a row's width from which letting go answers at once. */
const FULL_SWIPE = 0.3;

const rowProps = { value: 'string' } as const;

/**
 * The root holds the state and `onReply`, and a row and its parts find each other by the same
 * `value`. A press on a row goes to `swipe`, which then ends in one of two ways: a full swipe
 * answers through `onFullSwipe`, while a shorter one leaves the button uncovered, whose press
 * answers through `reply`. Both end in `answer`, so a message is handed on in one place.
 */
const messageSwipe = definePrimitive({
  name: 'message-swipe',
  options: { onReply: typed<(message: string) => void>('callback') },
  state: (): SwipeState => ({ open: null, swiping: null }),
  live: ['swiping'],
  api(context) {
    const answer = (message: string) => context.options().onReply?.(message);
    const swipe = createSwipeActions<SwipeState>(context, {
      key: 'open',
      draft: 'swiping',
      fullSwipe: () => FULL_SWIPE,
      onFullSwipe(message) {
        // Tells `swipe` whether the gesture led to an answer: with no `onReply` there is nobody to
        // take it.
        if (!context.options().onReply) return false;
        answer(message);
        return true;
      },
    });
    return {
      swipe,
      reply(message: string) {
        // The row still stands open here, as the button was uncovered by a short swipe. It closes
        // first, so a callback that throws can't keep it from closing.
        swipe.close();
        answer(message);
      },
    };
  },
  slots: (slot) => ({
    root: slot({}),
    row: slot({
      props: { ...rowProps, disabled: 'boolean' },
      on: {
        pointerdown(event, { api, props, el }) {
          // A mouse has the buttons that show beside the message.
          if (event.pointerType === 'mouse' || props.disabled) return;
          api.swipe.pointerdown(event, props.value ?? '', el);
        },
      },
      bind: (element, { api, props }) => api.swipe.bindRow(element, props.value ?? ''),
    }),
    content: slot({
      props: rowProps,
      live: (state, { api, props }) => api.swipe.contentAttrs(state, props.value ?? ''),
    }),
    actions: slot({
      props: { ...rowProps, side: typed<SwipeSide>('string') },
      attrs: (state, { api, props }) =>
        api.swipe.actionsAttrs(state, props.value ?? '', props.side ?? 'start'),
      bind: (element, { api, props }) =>
        api.swipe.bindActions(element, props.value ?? '', props.side ?? 'start'),
    }),
    reply: slot({
      props: rowProps,
      // The button holds nothing but an icon, so its name has to come from the label. As a plain
      // `button` it doesn't submit a form around it.
      attrs: () => ({ type: 'button', 'aria-label': 'Reply' }),
      press: ({ api, props }) => api.reply(props.value ?? ''),
    }),
  }),
  agent: { actions: [], shown: () => false },
});

const Parts = createParts(messageSwipe, {
  root: 'div',
  row: 'div',
  content: 'div',
  actions: 'div',
  reply: 'button',
});

export const MessageSwipe = Parts.Root;

type MessageSwipeRowProps = {
  /**
   * Goes to `onReply` as it is, and tells the open row from the others: it has to differ between
   * the rows of one root.
   */
  value: string;
  /** It can't be answered yet. */
  disabled?: boolean;
  className?: string;
  children?: ReactNode;
};

/** Where no finger or pen can reach the screen, it is a plain element: there may be many rows. */
export function MessageSwipeRow(props: MessageSwipeRowProps) {
  // `any-pointer` also matches where a mouse is the main pointer but the screen takes touch as
  // well. When the answer changes, React swaps one element type for another, so the children mount
  // anew and lose their state.
  const canSwipe = useMediaQuery('(any-pointer: coarse)');
  if (canSwipe) return <SwipedRow {...props} />;
  return <div className={props.className}>{props.children}</div>;
}

/**
 * The actions lie at the start edge, out of the flow, and the content slides off them by
 * `--swipe-x`. While `data-swiping` is set the transition is off, so the message keeps up with the
 * finger; without it the way back or to rest takes 200ms. The button fades in and grows by
 * attributes that its group, the row, looks for among its descendants, so the group name must stay
 * on the row.
 */
const SwipedRow = ({ value, disabled, className, children }: MessageSwipeRowProps) => (
  <Parts.Row
    value={value}
    disabled={disabled}
    className={cn('group/swipe relative overflow-x-clip', className)}
  >
    <Parts.Actions
      value={value}
      side="start"
      className="absolute inset-y-0 start-0 flex items-center px-3"
    >
      <Parts.Reply
        value={value}
        className="grid size-8 place-items-center rounded-full bg-secondary opacity-0 transition-[scale,background-color,opacity] duration-150 group-has-data-full/swipe:scale-110 group-has-data-full/swipe:bg-primary group-has-data-full/swipe:text-primary-foreground group-has-data-swipe/swipe:opacity-100"
      >
        <Reply />
      </Parts.Reply>
    </Parts.Actions>
    <Parts.Content
      value={value}
      className="relative translate-x-(--swipe-x) transition-[translate] duration-200 ease-out data-swiping:transition-none"
    >
      {children}
    </Parts.Content>
  </Parts.Row>
);
