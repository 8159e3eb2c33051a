import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { keepKeysFrom } from '#storybook/src/components/app/bot-computer/keep-keys.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';

type AppFrameProps = {
  readonly url: string;
  readonly title: string;
  readonly className?: string;
};

/**
 * The live page of a bot's app, filling a positioned box. Whoever writes to a bot may have talked it into
 * that page, so it gets no keys before somebody presses it, nor after they have gone on to something else.
 */
export function AppFrame({ url, title, className }: AppFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const used = useRef(false);
  const [state, setState] = useState<'shown' | 'used' | 'removed'>('shown');
  const isThere = state !== 'removed';

  useEffect(() => {
    if (!isThere || !frame.current) return;
    const isUsed = () => used.current;
    return keepKeysFrom(frame.current, isUsed, () => flushSync(() => setState('removed')));
  }, [isThere]);

  useEffect(() => {
    if (state !== 'used') return;
    frame.current?.focus();
    // A frame that loads gives the focus back and gets it again: only a press beside it, or a field that
    // takes the focus, tells that the person goes on to something else.
    const leave = ({ target }: Event) => {
      if (target === frame.current) return;
      used.current = false;
      setState('shown');
    };
    return joinReleases([
      on(document, 'pointerdown', leave, true),
      on(document, 'focusin', leave, true),
    ]);
  }, [state]);

  return (
    <>
      {isThere && (
        <iframe
          ref={frame}
          src={url}
          title={title}
          // It may neither leave its frame nor take the window's place.
          sandbox="allow-scripts allow-forms allow-same-origin"
          allow="focus-without-user-activation 'none'"
          inert={state !== 'used'}
          className={cn('bg-white', className)}
        />
      )}
      {state !== 'used' && (
        <button
          type="button"
          aria-label={`Use ${title}`}
          title={isThere ? 'Press to use it' : undefined}
          onClick={() => {
            used.current = true;
            setState('used');
          }}
          className="absolute inset-0 cursor-pointer p-4 text-note text-muted-foreground focus-visible:ring-3 focus-visible:ring-ring/50 focus-visible:ring-inset"
        >
          {!isThere && 'It tried to take what you type, so it was closed. Press to use it.'}
        </button>
      )}
    </>
  );
}
