/*
 * Renders the labelled section that wraps a server's connector cards. The heading and its note are
 * fixed, and the cards come in as children, so this code holds no connector data of its own.
 */
import { type ReactNode, useId } from 'react';
import { LANDED } from '#storybook/src/components/app/settings/setting-row.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

/** Around the connectors of a server, which bring cards of their own. */
export function ServerConnectors({ children }: { children: ReactNode }) {
  // `useId` gives each instance its own id, so `aria-labelledby` still points at the right heading
  // when two of these sections are on one page.
  const heading = useId();
  return (
    <section
      aria-labelledby={heading}
      data-setting="server-connectors"
      className={cn('flex min-w-0 flex-col gap-4 rounded-xl', LANDED)}
    >
      <div>
        <h3 id={heading} className="font-semibold text-muted-foreground text-note">
          Global connectors
        </h3>
        <p className="mt-0.5 text-pretty text-muted-foreground text-note">
          Bots on this server get these. A project's environment can connect the same connector to
          another account, and that one wins there.
        </p>
      </div>
      {children}
    </section>
  );
}
