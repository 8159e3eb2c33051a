/** What both lists of a conversation have in common: all but how they choose the rows to draw. */
import { ArrowDown } from 'lucide-react';
import {
  type ReactNode,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { holdStill } from '#storybook/src/components/app/message-list/hold-still.ts';
import {
  LONG_ROWS,
  type MessageListProps,
  NEAR_PX,
  PAD,
} from '#storybook/src/components/app/message-list/list-rows.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { mergeRefs } from '#weftkit/bindings/merge-props.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import {
  createStickToBottom,
  type StickToBottom,
} from '#weftkit/core/foundation/lists/stick-to-bottom.ts';

const JUMP_FRAMES = 6;

/** The log of a list, which follows its end, goes back there when told, and jumps to its targets. */
export function useLog(
  { rows, head, reset, toEnd, target, keep, onLong, onPresent }: MessageListProps,
  scrollTo: (index: number) => void,
): StickToBottom {
  const [log] = useState(() => createStickToBottom({ threshold: NEAR_PX }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of them is a wish
  useLayoutEffect(() => log.scrollToBottom(), [log, reset, toEnd]);

  useEffect(() => {
    if (!onLong || rows.count <= LONG_ROWS || keep !== undefined) return;
    // These rows are to be drawn before others take their place.
    const timer = setTimeout(() => {
      const selects = getSelection()?.isCollapsed === false;
      if (log.get().following && !selects) onLong();
    });
    return () => clearTimeout(timer);
  }, [log, rows, keep, onLong]);

  const newestScroll = useRef(scrollTo);
  useEffect(() => {
    newestScroll.current = scrollTo;
  });
  const index = useRef(target?.index);
  index.current = target?.index;
  // In a part of the history that ends before, its end isn't the present.
  const endsNow = useRef(true);
  endsNow.current = !onPresent;
  const jump = target?.n;
  const settle = useRef<() => void>(undefined);
  useEffect(() => {
    if (jump === undefined) return;
    let frame = 0;
    let left = 0;
    log.release();
    // The rows on the way settle as they are measured.
    const step = () => {
      // They have gone back to the end meanwhile.
      if (log.get().following) return;
      if (index.current !== undefined) newestScroll.current(index.current);
      if (--left > 0) frame = requestAnimationFrame(step);
      // Who is led to the end follows it, as who scrolls there.
      else if (endsNow.current && log.get().atBottom) log.scrollToBottom();
    };
    const begin = () => {
      cancelAnimationFrame(frame);
      left = JUMP_FRAMES;
      step();
    };
    begin();
    settle.current = begin;
    const stop = () => {
      cancelAnimationFrame(frame);
      settle.current = undefined;
    };
    // Whoever reads on from there isn't held back.
    const inputs = ['wheel', 'touchmove', 'pointerdown', 'keydown'] as const;
    return joinReleases([
      stop,
      ...inputs.map((input) => on(document, input, stop, { capture: true, passive: true })),
    ]);
  }, [log, jump]);
  // There may not have been enough above it for the middle.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the oldest row that changed
  useEffect(() => settle.current?.(), [head]);
  return log;
}

type LogFrameProps = {
  log: StickToBottom;
  /** Gives the end. Always the same function: another one is connected anew. */
  connect: (scroller: HTMLElement) => () => void;
  scrollRef: MessageListProps['scrollRef'];
  onPresent?: (() => void) | undefined;
  children?: ReactNode;
};

const BOTTOM = 'var(--composer-h, 0px)';

export function LogFrame({ log, connect, scrollRef, onPresent, children }: LogFrameProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  // What comes while the log only pauses is news still, though it waits below.
  const stays = useSyncExternalStore(log.subscribe, log.stays);
  const away = useSyncExternalStore(log.subscribe, () => {
    const { following, unseen } = log.get();
    return !following && (unseen || !log.stays());
  });
  const spoken = useSpoken();
  const attach = useCallback(
    (element: HTMLDivElement) => {
      scroller.current = element;
      return joinReleases([connect(element), holdStill(element, log)]);
    },
    [connect, log],
  );

  // Nobody may be left on a button that isn't there.
  const leaveButton = () => {
    if (document.activeElement === button.current) {
      scroller.current?.focus({ preventScroll: true });
    }
  };
  const focused = useRef(false);
  useLayoutEffect(() => {
    if (!away) leaveButton();
    // The button that was pressed is gone with what it did: its reader stays in the log.
    if (!focused.current || document.activeElement !== document.body) return;
    scroller.current?.focus({ preventScroll: true });
  });
  const toPresent = () => {
    leaveButton();
    log.scrollToBottom();
    onPresent?.();
  };

  return (
    <div className="@container/log relative min-h-0 flex-1">
      <div
        ref={mergeRefs(attach, scrollRef)}
        role="log"
        aria-label="Messages"
        // What scrolls by isn't news.
        aria-live={stays && spoken ? 'polite' : 'off'}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled by keys
        tabIndex={0}
        onFocus={() => {
          focused.current = true;
        }}
        onBlur={({ target }) => {
          // One that is busy can't hold the focus, and isn't left for that.
          if (!target.matches(':disabled')) focused.current = false;
        }}
        // What is focused or written in comes out from under the composer.
        style={{ scrollPaddingBottom: `calc(0.375rem + ${BOTTOM})` }}
        className="-outline-offset-2 relative h-full scroll-pt-1.5 overflow-y-auto overflow-x-hidden overscroll-contain [&::-webkit-scrollbar-track]:mb-(--composer-h)"
      >
        <div className="flex min-h-full flex-col overflow-x-clip">
          {/* As wide as the frame, so that rows end where the composer does, beside a scrollbar too. */}
          <div
            style={{ paddingTop: PAD, paddingBottom: `calc(${PAD}px + ${BOTTOM})` }}
            className="flex w-[100cqw] flex-1 flex-col justify-end"
          >
            {children}
          </div>
        </div>
      </div>
      <Button
        ref={button}
        variant="secondary"
        size="sm"
        tabIndex={away ? 0 : -1}
        aria-hidden={!away}
        onClick={toPresent}
        style={{ bottom: `calc(1rem + ${BOTTOM})` }}
        className={cn(
          '-translate-x-1/2 absolute left-1/2 shadow-float transition-[opacity,translate] duration-200',
          !away && 'pointer-events-none opacity-0 motion-safe:translate-y-2',
        )}
      >
        <ArrowDown />
        Jump to present
      </Button>
    </div>
  );
}

const QUIET_MS = 1_000;

/** The messages that are there as a channel opens aren't read out. */
function useSpoken() {
  const [spoken, setSpoken] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSpoken(true), QUIET_MS);
    return () => clearTimeout(timer);
  }, []);
  return spoken;
}
