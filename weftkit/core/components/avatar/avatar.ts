/** A person's picture, and what stands in for it until it's there. */
import { type ImageStatus, imageStatus } from '#weftkit/core/components/avatar/image-status.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { resolveSource } from '#weftkit/core/foundation/kernel/details.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

export type AvatarState = {
  loadingStatus: ImageStatus;
  /** Whether the stand-in has waited long enough. */
  delayElapsed: boolean;
};

type Options = { readonly fallbackDelay?: number | undefined };

/** A change of these makes the browser load anew. */
const SOURCES = ['src', 'srcset', 'sizes', 'crossorigin'];

/** The browser loads an image only where it lies in the page. */
const LOADING_STYLE = css({
  position: 'absolute',
  width: '1px',
  height: '1px',
  opacity: 0,
  'pointer-events': 'none',
});

export const statusAttrs = ({ loadingStatus }: AvatarState): Attributes => ({
  'data-loading-status': loadingStatus,
});

export const imageAttrs = (state: AvatarState): Attributes =>
  state.loadingStatus === 'loaded'
    ? statusAttrs(state)
    : { ...statusAttrs(state), 'aria-hidden': 'true', style: LOADING_STYLE };

export const showsFallback = (state: AvatarState, delay: number) =>
  state.loadingStatus !== 'loaded' && (delay <= 0 || state.delayElapsed);

export function avatarApi(context: PrimitiveContext<Options, AvatarState>) {
  const { store, options, element, props } = context;
  // No event of an image is the person's doing.
  const change = createChange(context, (reason) => resolveSource(reason));

  const report = (loadingStatus: ImageStatus, reason: string, event?: Event) =>
    change('loadingStatus', loadingStatus, { reason, event });
  const reportMissing = () => {
    if (!element('image')) report('idle', 'src-change');
  };
  /** How long the stand-in waits: pictures that load quickly come without it. */
  const delayOf = ({ delay }: { readonly delay?: number | undefined }) =>
    delay ?? options().fallbackDelay ?? 0;

  return {
    internal: {
      delayOf,

      watchImage(image: HTMLImageElement) {
        const check = () => {
          const status = imageStatus(image);
          if (status !== 'loading') {
            report(status, status === 'loaded' ? 'image-load' : 'image-error');
          } else if (store.get().loadingStatus !== 'loaded') {
            // A picture that shows stays until the next one is there.
            report(status, 'src-change');
          }
        };
        const sources = new MutationObserver(check);
        sources.observe(image, { attributeFilter: SOURCES });
        const releases = [
          () => sources.disconnect(),
          on(image, 'load', (event) => report('loaded', 'image-load', event)),
          on(image, 'error', (event) => report('error', 'image-error', event)),
          () => queueMicrotask(reportMissing),
        ];
        check();
        return joinReleases(releases);
      },

      watchImageRemoval(root: HTMLElement) {
        const removals = new MutationObserver(reportMissing);
        removals.observe(root, { subtree: true, childList: true });
        return () => removals.disconnect();
      },

      startDelay() {
        let timer: ReturnType<typeof setTimeout> | undefined;
        let bound = true;
        queueMicrotask(() => {
          const delay = bound ? delayOf(props('fallback') ?? {}) : 0;
          if (delay > 0) timer = setTimeout(() => store.set({ delayElapsed: true }), delay);
        });
        return () => {
          bound = false;
          clearTimeout(timer);
        };
      },
    },
  };
}
