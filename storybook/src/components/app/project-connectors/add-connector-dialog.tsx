/** Finds a service in the directory, or takes the link to one. */
import { type ReactNode, useState } from 'react';
import type { Connector, ConnectorListing } from '#backend/records/connector.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { ConnectorIcon } from '#storybook/src/components/app/connector-icon.tsx';
import {
  BRAND_BUTTON,
  type ConnectorActions,
  hostOf,
  messageOf,
  type OAuthClient,
} from '#storybook/src/components/app/project-connectors/connector-actions.ts';
import { ConnectorPage } from '#storybook/src/components/app/project-connectors/connector-page.tsx';
import {
  CustomConnector,
  type CustomLink,
} from '#storybook/src/components/app/project-connectors/custom-connector.tsx';
import { DoneMark } from '#storybook/src/components/app/project-connectors/done-mark.tsx';
import { uniqueName } from '#storybook/src/components/app/project-connectors/unique-name.ts';
import { useDirectory } from '#storybook/src/components/app/project-connectors/use-directory.ts';
import { SearchField } from '#storybook/src/components/app/search-field.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { connectorBrandStyle } from '#storybook/src/lib/brands/connector-services.ts';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * All of these come from the section that opens the dialog. The dialog has no prop for being open:
 * it shows for as long as it is mounted, and the parent takes it away in answer to onClose or
 * onAdded.
 */
type AddConnectorDialogProps = {
  readonly connectors: ConnectorActions;
  /** What the environment has already. */
  readonly taken: readonly Connector[];
  /**
   * Reached through closeUnless in Frame, together with the busy flag, so that closing depends on
   * whether an add is under way.
   */
  readonly onClose: () => void;
  /**
   * Called once, after onAdd has resolved, with the name the connector was added under and the
   * OAuth client if the custom form gave one. The parent needs both to go straight on to signing
   * in.
   */
  readonly onAdded: (name: string, client: OAuthClient | undefined) => void;
};

export function AddConnectorDialog({
  connectors,
  taken,
  onClose,
  onAdded,
}: AddConnectorDialogProps) {
  // Called here and not in the directory view, so the hook stays mounted while a listing or the
  // custom form is shown in place of the results.
  const directory = useDirectory(connectors.onSearch);
  /** Nothing before somebody has been anywhere else than in the directory. */
  const [custom, setCustom] = useState<boolean>();
  // The listing whose page is open, or undefined in the directory. It holds the object itself and
  // not an index, so the page doesn't depend on what the results are by then.
  const [listing, setListing] = useState<ConnectorListing>();
  /** The address of what is being added. */
  const [pending, setPending] = useState('');
  /** It may have been added, though the answer got lost. */
  const [tried, setTried] = useState('');
  // Shared by all three views, which is why show() empties it: a failure from one view would
  // otherwise turn up in the next.
  const [error, setError] = useState('');
  // Without a level the words fall back to "this environment". The empty slug then makes
  // ConnectorPage leave out its sentence about the command, since there is nothing to build one
  // from.
  const where = connectors.level ?? { name: 'this environment', slug: '' };
  // Compares whole addresses as strings and not names, because a connector may have been added
  // under a name other than the title. Two addresses that differ by a trailing slash count as two
  // services.
  const isTaken = ({ url }: ConnectorListing) => taken.some((one) => one.url === url);

  // The one way in for both the directory and the custom form. It takes the client out of the
  // link, because onAdd wants the name and address as one argument and the client as another.
  // Failures end up in the error state and not in a rejected promise, so callers can drop the
  // result with void.
  async function add({ client, ...link }: CustomLink) {
    // An add under way makes further ones do nothing. The address doubles as the flag: empty means
    // idle, anything else means busy with that address.
    if (pending) return;
    setPending(link.url);
    // Unlike pending, this outlives a failure. If the request went through but its answer got
    // lost, the address may by now be in taken, and the custom form is given taken without it, so
    // that a second try isn't turned down as a duplicate of the first.
    setTried(link.url);
    setError('');
    try {
      await connectors.onAdd(link, client);
    } catch (failure) {
      // Cleared on failure alone. After a success pending stays set, so the buttons remain
      // disabled until the parent unmounts the dialog in onAdded.
      setPending('');
      setError(messageOf(failure));
      return;
    }
    onAdded(link.name, client);
  }
  // A directory entry has a title but no name of its own, so one is worked out against the
  // connectors already there. No client goes along: that comes from the custom form alone.
  const addListing = ({ title, url }: ConnectorListing) =>
    void add({ name: uniqueName(title, taken), url });

  // Moves between the views by setting both states at once, so the custom form and a listing are
  // never open together. With {} both are cleared and the directory shows. Either way custom is no
  // longer undefined, and from then on the search field takes the focus when the directory comes
  // back.
  function show(next: { custom?: boolean; listing?: ConnectorListing }) {
    setCustom(next.custom ?? false);
    setListing(next.listing);
    setError('');
  }

  // Each of the three views returns a Frame at the same place in the tree, without a key. React
  // therefore keeps one dialog open and swaps what is in it, where separate dialogs would close
  // and open again.
  if (custom) {
    return (
      <Frame
        title="Add a custom connector"
        description="Paste the link to a remote MCP server. Plenora signs in to it with OAuth when you connect."
        busy={!!pending}
        onClose={onClose}
      >
        <CustomConnector
          taken={taken.filter(({ url }) => url !== tried)}
          pending={!!pending}
          error={error}
          onError={setError}
          onBack={() => show({})}
          onAdd={(link) => void add(link)}
        />
      </Frame>
    );
  }
  // Drawn from the listing as it was when it was opened, while added is worked out anew on each
  // render from taken.
  if (listing) {
    return (
      <Frame
        wide
        title={listing.title}
        description={`Run by ${hostOf(listing.website ?? listing.url)}`}
        url={listing.url}
        busy={!!pending}
        onClose={onClose}
      >
        <ConnectorPage
          listing={listing}
          where={where}
          added={isTaken(listing)}
          pending={!!pending}
          error={error}
          onBack={() => show({})}
          onAdd={() => addListing(listing)}
        />
      </Frame>
    );
  }
  // Missing results mean that a search is still running, and that is looked at before the problem.
  // An error therefore shows only once results has a value, and an empty list without a problem
  // means that nothing was found.
  const { query, onQuery, results, error: problem } = directory;
  const place = where.slug === 'global' ? 'Global, for every bot on this server' : where.name;
  return (
    <Frame
      wide
      title="Connectors"
      description={`Adding to ${place}. Search the MCP Registry, or add a server by its link.`}
      busy={!!pending}
      onClose={onClose}
    >
      <SearchField
        label="Search connectors"
        autoFocus={custom === false}
        value={query}
        maxLength={100}
        onValueChange={onQuery}
      />
      <div className="-mx-1 min-h-36 flex-1 overflow-y-auto overscroll-contain p-1">
        {!results ? (
          <p role="status" className="flex items-center gap-2 text-muted-foreground text-note">
            <QuietSpinner className="size-3.5" />
            Searching…
          </p>
        ) : problem ? (
          <FormError>{problem}</FormError>
        ) : results.length ? (
          <ul aria-label="Directory" className="grid gap-2 sm:grid-cols-2">
            {results.map((each) => (
              <ListingCard
                key={each.id}
                listing={each}
                added={isTaken(each)}
                adding={pending === each.url}
                disabled={!!pending}
                onOpen={() => show({ listing: each })}
                onAdd={() => addListing(each)}
              />
            ))}
          </ul>
        ) : (
          <p role="status" className="wrap-anywhere text-muted-foreground text-note">
            Nothing found for “{query}”. Try another word, or add it by its link.
          </p>
        )}
      </div>
      <FormError>{error}</FormError>
      <DialogFooter className="mt-0">
        <p className="min-w-48 flex-1 text-pretty text-caption text-muted-foreground">
          Search also looks in the MCP Registry, at registry.modelcontextprotocol.io. “Reviewed”
          means we tried it. It isn’t a security audit.
        </p>
        <Button variant="outline" onClick={() => show({ custom: true })}>
          Add a custom one
        </Button>
      </DialogFooter>
    </Frame>
  );
}

type FrameProps = {
  title: string;
  description: string;
  wide?: boolean;
  /** Its colour is that of the service there. */
  url?: string;
  /**
   * True while an add runs. It goes to closeUnless, so the dialog isn't dismissed halfway and the
   * answer has somewhere to appear.
   */
  busy: boolean;
  onClose: () => void;
  children: ReactNode;
};

/**
 * The shell around each view. Without wide the height follows the content, as for the custom form;
 * the directory and the listing page share one fixed size, so going between them doesn't resize
 * the dialog.
 */
const Frame = ({
  title,
  description,
  wide = false,
  url = '',
  busy,
  onClose,
  children,
}: FrameProps) => (
  <Dialog open onOpenChange={closeUnless(busy, onClose)}>
    <DialogContent
      style={connectorBrandStyle(url)}
      className={cn(
        'flex flex-col gap-3',
        // As high with many hits as with none, so that nothing moves while somebody types.
        wide && 'h-136 max-w-160',
      )}
    >
      <DialogHeader className="mb-0">
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{description}</DialogDescription>
      </DialogHeader>
      {children}
    </DialogContent>
  </Dialog>
);

type ListingCardProps = {
  listing: ConnectorListing;
  added: boolean;
  /**
   * True for the card whose address is being added, and it changes the label to "Adding…".
   */
  adding: boolean;
  /**
   * True for every card while any add runs. With ten results and the third being added, all ten
   * get disabled, but only the third gets adding.
   */
  disabled: boolean;
  onOpen: () => void;
  onAdd: () => void;
};

/**
 * The title opens the listing's page and the button adds it at once. Opening stays possible during
 * an add; only the add button is disabled.
 */
function ListingCard({ listing, added, adding, disabled, onOpen, onAdd }: ListingCardProps) {
  const { title, url, icon, description, reviewed } = listing;
  // Used twice: as the style of the whole card, which the button inherits its colours from, and as
  // the sign that there is a brand at all. Without one the button falls back to the outline
  // variant.
  const brand = connectorBrandStyle(url);
  return (
    <li
      style={brand}
      className="flex min-w-0 flex-col gap-2 rounded-lg p-3 text-note inset-ring inset-ring-border"
    >
      <div className="flex min-w-0 items-center gap-2.5">
        <ConnectorIcon url={url} name={title} icon={icon} />
        <Button
          variant="link"
          aria-label={`About ${title}`}
          onClick={() => onOpen()}
          className="h-auto min-w-0 shrink justify-start px-0 text-foreground"
        >
          <span dir="auto" className="truncate">
            {title}
          </span>
        </Button>
        {reviewed && <Badge variant="secondary">Reviewed</Badge>}
      </div>
      <p className="wrap-anywhere line-clamp-2 flex-1 text-muted-foreground">
        {description || hostOf(url)}
      </p>
      {added ? (
        <DoneMark>Added</DoneMark>
      ) : (
        <Button
          size="sm"
          variant={brand ? 'default' : 'outline'}
          aria-label={`Add ${title}`}
          data-agent-confirm={`Lets bots use ${title}`}
          disabled={disabled}
          focusableWhenDisabled
          onClick={() => onAdd()}
          className={cn('self-start', brand && BRAND_BUTTON)}
        >
          {adding ? 'Adding…' : 'Add'}
        </Button>
      )}
    </li>
  );
}
