/*
 * Shows one directory listing in full before it is added: who it is, where its sign-in will be
 * kept and who shares it, and the address it is reached at. It holds no state. AddConnectorDialog
 * passes in whether the listing is added or pending and what went wrong, and the two callbacks
 * lead back there, to add the service or return to the directory. The level decides most of the
 * wording, with the slug "global" as the one special case.
 */
import { ArrowLeft, Lock } from 'lucide-react';
import type { ConnectorListing } from '#backend/records/connector.ts';
import { slugOf } from '#common/slug.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { ConnectorIcon } from '#storybook/src/components/app/connector-icon.tsx';
import {
  BRAND_BUTTON,
  type ConnectorLevel,
  hostOf,
} from '#storybook/src/components/app/project-connectors/connector-actions.ts';
import { DoneMark } from '#storybook/src/components/app/project-connectors/done-mark.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { connectorBrandStyle } from '#storybook/src/lib/brands/connector-services.ts';

type ConnectorPageProps = {
  readonly listing: ConnectorListing;
  /**
   * The name goes into the button and the text about the sign-in. The slug picks between the
   * global and the environment wording, and it is the first half of the command; where it is
   * empty, the sentence about the command is left out.
   */
  readonly where: ConnectorLevel;
  /**
   * Takes the button away and puts a mark in its place, so a listing that is there already can't
   * be added again from here.
   */
  readonly added: boolean;
  /**
   * Disables the button but keeps it focusable, so that somebody on the keyboard doesn't lose
   * their place while the add runs.
   */
  readonly pending: boolean;
  /**
   * Stands near the foot of the page, beneath the details and above the way back.
   */
  readonly error: string;
  readonly onBack: () => void;
  readonly onAdd: () => void;
};

/** What somebody should know before they connect a service. */
export function ConnectorPage({
  listing: { title, url, icon, description, reviewed, website },
  where: { name, slug },
  added,
  pending,
  error,
  onBack,
  onAdd,
}: ConnectorPageProps) {
  // An environment's sign-in takes precedence over the global one, so the two cases need different
  // explanations and not just another name in the same sentence.
  const isGlobal = slug === 'global';
  // Says only whether to use the brand classes. The colours they read aren't set on this page, so
  // they have to come from an element around it, which is the dialog's frame, styled from the same
  // address.
  const isBranded = !!connectorBrandStyle(url);
  // For a level called "staging" this reads "Connect to staging", and for the global one "Connect
  // for everyone". It promises a connection and not just an entry in a list, because the section
  // starts the sign-in as soon as the add succeeds.
  const connect = isGlobal ? 'Connect for everyone' : `Connect to ${name}`;
  // Kept as a value because it is used twice, as the visible text and within the aria-label. The
  // spoken name thus changes to "Adding…" together with the visible one.
  const action = pending ? 'Adding…' : connect;
  return (
    <div className="-m-1 flex min-h-0 flex-col gap-3 overflow-y-auto p-1 text-note">
      <div className="flex flex-wrap items-center gap-3 rounded-lg p-3.5 inset-ring inset-ring-border">
        <ConnectorIcon url={url} name={title} icon={icon} size="lg" />
        <div className="min-w-44 flex-1">
          <p className="flex min-w-0 items-center gap-2 text-body">
            <span dir="auto" className="truncate font-semibold">
              {title}
            </span>
            <Badge variant={reviewed ? 'secondary' : 'outline'}>
              {reviewed ? 'Reviewed' : 'From the registry'}
            </Badge>
          </p>
          <p className="wrap-anywhere text-muted-foreground">{description || hostOf(url)}</p>
        </div>
        {added ? (
          <DoneMark>Added</DoneMark>
        ) : (
          <Button
            // Whoever speaks to the page says what stands on it.
            aria-label={`Add ${title}: ${action}`}
            data-agent-confirm={`Lets bots use ${title}`}
            disabled={pending}
            focusableWhenDisabled
            onClick={() => onAdd()}
            className={isBranded ? BRAND_BUTTON : undefined}
          >
            <span className="truncate">{action}</span>
          </Button>
        )}
      </div>
      <div className="flex gap-2.5 rounded-lg p-3.5 inset-ring inset-ring-border">
        <Lock className="mt-0.25 text-muted-foreground" />
        <p className="wrap-anywhere min-w-0 flex-1 text-pretty">
          You sign in with OAuth in your browser.{' '}
          {isGlobal
            ? 'The sign-in is global: bots on this server share it. An environment that connects the same connector uses its own sign-in in place of this one.'
            : `The sign-in stays in ${name}, and bots that run with it share it. It replaces a global connection to the same connector for those bots.`}
          {slug && (
            <>
              {' '}
              Its command is{' '}
              <code className="font-mono text-caption">
                /{slug}:{slugOf(title, 'connector')}
              </code>
              .
            </>
          )}{' '}
          You see its tools, sorted into reads and changes, once it connects.
        </p>
      </div>
      <p className="wrap-anywhere flex flex-wrap gap-x-3 text-muted-foreground">
        {website && (
          <a href={website} target="_blank" rel="noreferrer" className="text-primary underline">
            {hostOf(website)}
          </a>
        )}
        <code className="font-mono text-caption leading-note">{url}</code>
      </p>
      <FormError>{error}</FormError>
      <Button variant="ghost" size="sm" autoFocus onClick={() => onBack()} className="self-start">
        <ArrowLeft className="rtl:rotate-180" />
        Connectors
      </Button>
    </div>
  );
}
