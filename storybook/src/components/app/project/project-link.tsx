import { ArrowUpRight } from 'lucide-react';
import { type MouseEvent, type ReactNode, use } from 'react';
import { GITHUB } from '#common/github-links.ts';
import { channelLink } from '#common/texts/chat-dialect/channel-link.ts';
import { GithubPagesContext } from '#storybook/src/lib/github/pages.ts';
import { MessageNavigation } from '#storybook/src/lib/message-text/contexts.ts';

type ProjectLinkProps = { readonly href: string; readonly children: ReactNode };

/** A link that a bot reported: only the app's own places and secure pages are opened. */
export function ProjectLink({ href, children }: ProjectLinkProps) {
  const navigate = use(MessageNavigation);
  const hasPages = use(GithubPagesContext);
  const path = channelLink(href);
  if (!path && !/^https:\/\//i.test(href)) return children;
  // "Open on GitHub" would be an odd thing to read where nothing opens.
  if (!hasPages && href.startsWith(`${GITHUB}/`)) {
    return <span className="wrap-anywhere text-note">{href.slice(GITHUB.length + 1)}</span>;
  }
  const follow = (event: MouseEvent) => {
    if (!path || !navigate) return;
    event.preventDefault();
    navigate(path);
  };
  return (
    <a
      href={href}
      onClick={follow}
      {...(!path && { target: '_blank', rel: 'noreferrer' })}
      className="inline-flex max-w-full items-center gap-1 rounded-xs text-note text-primary underline-offset-3 hover:underline"
    >
      <span className="wrap-anywhere min-w-0">{children}</span>
      <ArrowUpRight aria-hidden="true" className="size-3.5 shrink-0" />
    </a>
  );
}
