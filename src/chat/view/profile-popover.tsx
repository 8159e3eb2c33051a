/*
 * Shows a profile card at whichever element the caller names through the ref. The call to show
 * hands the author to the popup controller as payload, and the content draws the card from that
 * payload. No card is mounted for each face.
 */
import { type ReactNode, type Ref, useImperativeHandle, useState } from 'react';
import type { LineAuthor } from '#src/chat/view/actions.ts';
import { markOpen } from '#storybook/src/components/app/message-list/open-popups.ts';
import { PROFILE_POPOVER } from '#storybook/src/components/app/people/profile-card.tsx';
import { Popover, PopoverContent } from '#storybook/src/components/ui/popover.tsx';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';

export type ProfileHandle = { show: (author: LineAuthor, anchor: Element) => void };

type ProfilePopoverProps = {
  ref: Ref<ProfileHandle>;
  profile: ((author: LineAuthor) => ReactNode) | undefined;
};

/** One card for all faces and names of a conversation. */
export function ProfilePopover({ ref, profile }: ProfilePopoverProps) {
  // Passed as an initializer, so it runs on mounting and the controller stays the same while the
  // component lives.
  const [controller] = useState(createPopupController);
  // Kept beside the payload because the label is set outside the function that receives the
  // payload.
  const [name, setName] = useState('');
  useImperativeHandle(
    ref,
    () => ({
      show(author, anchor) {
        setName(author.author.name);
        // When open returns nothing, the rest is skipped. Otherwise markOpen gets the anchor at
        // once, and what it returns is called when the promise resolves.
        void controller.open({ anchor, payload: author })?.then(markOpen(anchor));
      },
    }),
    [controller],
  );
  return (
    <Popover controller={controller}>
      <PopoverContent
        side="right"
        align="start"
        aria-label={`${name}’s profile`}
        className={PROFILE_POPOVER}
      >
        {({ payload }) => (payload ? profile?.(payload as LineAuthor) : null)}
      </PopoverContent>
    </Popover>
  );
}
