import { ArrowUpRight } from 'lucide-react';
import { type ReactNode, use } from 'react';
import { GithubPagesContext } from '#storybook/src/lib/github/pages.ts';

type OutsideLinkProps = { readonly href: string; readonly children: ReactNode };

/** To something on GitHub, and only there: without pages it is text. */
export const OutsideLink = ({ href, children }: OutsideLinkProps) =>
  use(GithubPagesContext) && /^https:\/\//i.test(href) ? (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      className="wrap-anywhere rounded-xs font-medium text-note text-primary underline-offset-3 hover:underline"
    >
      {children}
      <ArrowUpRight aria-hidden="true" className="ms-1 inline size-3.5" />
    </a>
  ) : (
    <span className="wrap-anywhere font-medium text-note">{children}</span>
  );
