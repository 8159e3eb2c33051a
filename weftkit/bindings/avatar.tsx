import { createParts } from '#weftkit/bindings/create-parts.tsx';
import {
  type AvatarState,
  avatarApi,
  imageAttrs,
  showsFallback,
  statusAttrs,
} from '#weftkit/core/components/avatar/avatar.ts';
import type { ImageStatus } from '#weftkit/core/components/avatar/image-status.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

/**
 * Leaves `delayElapsed` out, so the parts show only the loading status.
 */
const partState = ({ loadingStatus }: AvatarState) => ({ loadingStatus });

const avatar = definePrimitive({
  name: 'avatar',
  options: {
    onLoadingStatusChange: typed<(status: ImageStatus, details: ChangeDetails) => void>('callback'),
    fallbackDelay: 'number',
  },
  state: (): AvatarState => ({ loadingStatus: 'idle', delayElapsed: false }),
  controlled: [],
  api: avatarApi,
  slots: (slot) => ({
    root: slot({
      state: partState,
      attrs: statusAttrs,
      bind(element, { api }) {
        // Both give back a release; joined, they end together when the root goes.
        return joinReleases([api.internal.startDelay(), api.internal.watchImageRemoval(element)]);
      },
    }),
    image: slot({
      state: partState,
      attrs: imageAttrs,
      bind: (image: HTMLImageElement, { api }) => api.internal.watchImage(image),
    }),
    fallback: slot({
      props: { delay: 'number' },
      state: partState,
      // Asks with the part's own `delay`, so that the wait can be set here as well as on the root.
      present: (state, { api, props }) => showsFallback(state, api.internal.delayOf(props)),
      attrs: statusAttrs,
    }),
  }),
});

export const {
  Root: Avatar,
  Image: AvatarImage,
  Fallback: AvatarFallback,
} = createParts(avatar, { root: 'span', image: 'img', fallback: 'span' });
