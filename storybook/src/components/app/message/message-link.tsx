/*
 * Draws a link by what its address turns out to be, tried in a fixed order: a reference becomes a
 * chip, with a card around it for a person or a bot, a path into the app goes to the surrounding
 * MessageNavigation, and what is left opens in a new tab.
 */
import { type MouseEvent, type ReactNode, use } from 'react';
import { channelLink } from '#common/texts/chat-dialect/channel-link.ts';
import { referenceFromHref } from '#common/texts/references.ts';
import { WithCard } from '#storybook/src/components/app/message/mention.tsx';
import { ReferenceChip } from '#storybook/src/components/app/reference-chip/reference-chip.tsx';
import { MessageNavigation } from '#storybook/src/lib/message-text/contexts.ts';
import { textOf } from '#storybook/src/lib/message-text/text-of.ts';

const LOOK = 'wrap-anywhere text-primary underline-offset-3 hover:underline';

/** What a link of a text leads to: a thing of the service, a place in the app, or the web. */
export function MessageLink({ href, children }: { href?: string; children?: ReactNode }) {
  const navigate = use(MessageNavigation);
  const reference = referenceFromHref(href, textOf(children));
  if (reference?.kind === 'person' || reference?.kind === 'bot') {
    return (
      <WithCard called={reference.id} name={reference.label}>
        <ReferenceChip reference={reference} interactive={false} />
      </WithCard>
    );
  }
  if (reference) return <ReferenceChip reference={reference} />;

  const path = channelLink(href);
  if (!path) {
    return (
      <a href={href} target="_blank" rel="noreferrer" className={LOOK}>
        {children}
      </a>
    );
  }
  const follow = (event: MouseEvent) => {
    // Without a navigator around it, the press stays with the browser, which follows href; the
    // default is stopped just when navigate takes over.
    if (!navigate) return;
    event.preventDefault();
    navigate(path);
  };
  return (
    <a href={href} onClick={follow} className={LOOK}>
      {children}
    </a>
  );
}
