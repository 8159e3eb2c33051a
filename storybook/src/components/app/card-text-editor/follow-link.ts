import { channelLink } from '#common/texts/chat-dialect/channel-link.ts';

/** Text that can be edited opens none of its links by itself. Tells whether one was pressed. */
export function followLink(
  { button, target }: MouseEvent,
  navigate: ((path: string) => void) | undefined,
): boolean {
  const link = target instanceof Element && target.closest<HTMLAnchorElement>('a[href]');
  if (button !== 0 || !link) return false;
  const { href } = link;
  const path = channelLink(href);
  if (path) navigate?.(path);
  else if (/^https?:/i.test(link.getAttribute('href') ?? ''))
    window.open(href, '_blank', 'noopener');
  else return false;
  return true;
}
