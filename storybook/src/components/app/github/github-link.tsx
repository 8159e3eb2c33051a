import { ExternalLink } from 'lucide-react';
import { type ReactNode, use } from 'react';
import { buttonVariants } from '#storybook/src/components/ui/button.tsx';
import { GithubPagesContext } from '#storybook/src/lib/github/pages.ts';

type GithubLinkProps = {
  readonly href: string;
  readonly children: ReactNode;
  readonly 'aria-label'?: string;
  readonly className?: string;
};

/** Leads to a page on GitHub, where there is one; else it is plain text. */
export const GithubLink = ({ href, children, ...props }: GithubLinkProps) =>
  use(GithubPagesContext) ? (
    <a href={href} target="_blank" rel="noopener noreferrer" {...props}>
      {children}
    </a>
  ) : (
    <span className={props.className}>{children}</span>
  );

type ButtonLinkProps = { readonly href: string; readonly children: ReactNode };

/** A page in the browser that somebody is to go to, drawn as a button. */
export const ButtonLink = ({ href, children }: ButtonLinkProps) => (
  <a
    href={href}
    target="_blank"
    rel="noopener noreferrer"
    className={buttonVariants({ variant: 'outline', size: 'sm' })}
  >
    {children}
    <ExternalLink aria-hidden="true" />
  </a>
);
