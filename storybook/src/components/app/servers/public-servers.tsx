/** Servers that anybody may join, as they show to who hasn't. Never who is in them. */
import type { ReactNode } from 'react';
import { SearchField } from '#storybook/src/components/app/search-field.tsx';
import {
  countMembers,
  JoinCard,
  type Joining,
} from '#storybook/src/components/app/servers/join-card.tsx';
import { ServerTile } from '#storybook/src/components/app/servers/server-tile.tsx';
import { SheetTitle } from '#storybook/src/components/app/sign-in/dawn-sheet.tsx';
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#storybook/src/components/ui/alert-dialog.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';

/**
 * Used for the card of one server and for the rows of the directory. Of the optional texts, a
 * missing one and an empty one look the same: their block isn't drawn.
 */
export type PublicServerLook = {
  readonly id: string;
  readonly name: string;
  readonly icon?: string | null;
  readonly description?: string;
  /**
   * Plain text, drawn with its line breaks. The card shows it, the directory rows don't.
   */
  readonly rules?: string;
  /** How many there are. */
  readonly members: number;
  readonly online?: number;
};

/**
 * The online part is added only above zero, so an unknown count and a count of 0 both show just
 * the members. With online at 3, " · 3 online" follows what countMembers returns.
 */
const countPeople = ({ members, online = 0 }: PublicServerLook) =>
  countMembers(members) + (online > 0 ? ` · ${online} online` : '');

/**
 * Shared by the dialog and the card, so rules read alike in both. It keeps the line breaks of the
 * text and lets it scroll, but sets no height: each place has to add its own max-h, or long rules
 * would never scroll.
 */
const RULES = 'wrap-anywhere overflow-y-auto whitespace-pre-wrap text-note';

type ServerRulesDialogProps = {
  readonly serverName: string;
  readonly rules: string;
  readonly onAccept: () => void;
  readonly onClose: () => void;
};

/**
 * Open for as long as it is mounted, so the parent has to take it away after onClose or onAccept.
 * The handler ignores a change to open and passes every close on. Accepting uses a plain Button,
 * which calls onAccept without asking the dialog to close.
 */
export const ServerRulesDialog = ({
  serverName,
  rules,
  onAccept,
  onClose,
}: ServerRulesDialogProps) => (
  <AlertDialog open onOpenChange={(open) => open || onClose()}>
    <AlertDialogContent>
      <AlertDialogHeader>
        <AlertDialogTitle>{serverName}'s rules</AlertDialogTitle>
        <AlertDialogDescription>Accept them to join.</AlertDialogDescription>
      </AlertDialogHeader>
      <section
        aria-label="Rules"
        className={`mt-4 max-h-72 rounded-lg bg-muted px-3.5 py-2.75 ${RULES}`}
      >
        {rules}
      </section>
      <AlertDialogFooter>
        <AlertDialogCancel>Cancel</AlertDialogCancel>
        <Button
          data-agent-confirm={`Accepts ${serverName}'s rules and joins`}
          onClick={() => onAccept()}
        >
          Accept and join
        </Button>
      </AlertDialogFooter>
    </AlertDialogContent>
  </AlertDialog>
);

type PublicServerCardProps = Joining & {
  /** Nothing until it is known, null when there is none. */
  readonly server: PublicServerLook | null | undefined;
};

/**
 * One text for a private server and for one that doesn't exist, so the card doesn't tell which of
 * the two it is.
 */
const GONE = {
  title: "There's no public server here",
  hint: 'It may be private, or gone. Ask someone in it for an invite.',
};

/**
 * JoinCard gets the server in all its three states and calls the function below with one that is
 * there. That is why PublicServer needs no check for null or undefined.
 */
export const PublicServerCard = (props: PublicServerCardProps) => (
  <JoinCard {...props} what="server" missing={GONE}>
    {(server) => <PublicServer server={server} />}
  </JoinCard>
);

/**
 * The name sits in a bdi, and the description and rules have dir="auto", so text in a
 * right-to-left script takes its own direction without upsetting what stands around it.
 */
const PublicServer = ({ server }: { server: PublicServerLook }) => (
  <>
    <ServerTile server={server} className="mb-4.5 size-14" />
    <SheetTitle title={<bdi>{server.name}</bdi>}>{countPeople(server)}</SheetTitle>
    {server.description && (
      <p dir="auto" className="wrap-anywhere -mt-2 mb-5 text-pretty">
        {server.description}
      </p>
    )}
    {server.rules && (
      <section className="mb-5 rounded-lg bg-muted px-3.5 py-2.75">
        <h2 className="mb-1 font-semibold text-muted-foreground text-note">Rules</h2>
        <div dir="auto" className={`max-h-44 rounded-sm ${RULES}`}>
          {server.rules}
        </div>
      </section>
    )}
  </>
);

type ServerDirectoryProps = {
  /** Nothing until there is an answer. */
  readonly servers: readonly PublicServerLook[] | undefined;
  /**
   * Held by the parent, which also has to do the searching: the servers are drawn as given. Here
   * it only picks the sentence for an empty list, where spaces alone count as no search.
   */
  readonly search: string;
  readonly onSearch: (text: string) => void;
  /** The id of the one that is being joined. */
  readonly joining?: string | undefined;
  /**
   * While joining holds an id, the buttons of all rows are disabled, so a second join can't be
   * started from the list. The row with that id reads "Joining…" and drops its aria-label, which
   * would otherwise hide the new text from screen readers.
   */
  readonly onJoin: (serverId: string) => void;
  /** In place of the list, when it can't be loaded. */
  readonly failure?: ReactNode;
};

/**
 * What stands under the search field follows from servers and failure. No servers and no failure
 * give the placeholders, an empty array gives a sentence, a filled one the list. A failure is
 * drawn whenever it is given and holds back the placeholders, but not servers that are passed
 * along with it.
 */
export const ServerDirectory = ({
  servers,
  search,
  onSearch,
  joining,
  onJoin,
  failure,
}: ServerDirectoryProps) => (
  <>
    <h1 className="mb-4.5 font-semibold text-welcome">Find a server</h1>
    <SearchField
      label="Search servers"
      placeholder="Search by name or description"
      value={search}
      onValueChange={onSearch}
      className="mb-3 h-9"
    />
    {failure}
    {!servers && !failure && <LoadingRows />}
    {servers?.length === 0 && (
      <p role="status" className="py-6 text-center text-muted-foreground">
        {search.trim() ? 'No listed server matches that.' : 'No servers are listed yet.'}
      </p>
    )}
    {!!servers?.length && (
      <ul aria-label="Servers" className="-mx-2 flex min-h-0 flex-1 flex-col overflow-y-auto px-2">
        {servers.map((server) => (
          <li
            key={server.id}
            className="flex items-center gap-3.5 border-border py-3.5 not-first:border-t"
          >
            <ServerTile server={server} className="size-10 shrink-0" />
            <div className="flex min-w-0 flex-1 flex-col">
              <span dir="auto" className="truncate font-medium">
                {server.name}
              </span>
              {server.description && (
                <span dir="auto" className="wrap-anywhere line-clamp-2 text-note">
                  {server.description}
                </span>
              )}
              <span className="text-muted-foreground text-note">{countPeople(server)}</span>
            </div>
            <Button
              size="sm"
              variant="outline"
              aria-label={joining === server.id ? undefined : `Join ${server.name}`}
              disabled={!!joining}
              focusableWhenDisabled
              onClick={() => onJoin(server.id)}
            >
              {joining === server.id ? 'Joining…' : 'Join'}
            </Button>
          </li>
        ))}
      </ul>
    )}
  </>
);

/**
 * The rows repeat the tile size, gap and padding of the real ones, so little moves when the list
 * arrives. The skeletons hold no text, so the label is what tells a screen reader that servers are
 * loading.
 */
const LoadingRows = () => (
  <div role="status" aria-label="Loading servers" className="flex flex-col">
    {[0, 1, 2].map((row) => (
      <div key={row} className="flex items-center gap-3.5 py-3.5">
        <Skeleton className="size-10 rounded-lg" />
        <div className="flex flex-1 flex-col gap-2">
          <Skeleton className="h-3.5 w-2/5" />
          <Skeleton className="h-3 w-4/5" />
        </div>
      </div>
    ))}
  </div>
);
