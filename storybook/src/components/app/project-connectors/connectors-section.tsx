/** The connectors of one environment, and below them those that everybody in the server gets. */
import { type ReactNode, useId, useState } from 'react';
import type { Connector } from '#backend/records/connector.ts';
import { ConnectorIcon } from '#storybook/src/components/app/connector-icon.tsx';
import { AddConnectorDialog } from '#storybook/src/components/app/project-connectors/add-connector-dialog.tsx';
import {
  type ConnectorActions,
  type ConnectorLevel,
  hostOf,
} from '#storybook/src/components/app/project-connectors/connector-actions.ts';
import {
  ConnectorRow,
  ROW,
} from '#storybook/src/components/app/project-connectors/connector-row.tsx';
import { DoneMark } from '#storybook/src/components/app/project-connectors/done-mark.tsx';
import { useConnectorRows } from '#storybook/src/components/app/project-connectors/use-connector-rows.ts';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';

/**
 * The two flags are independent: disabled is about what the person may do, fixed about what the
 * place offers. Either one alone hides the button for adding.
 */
type ConnectorsSectionProps = {
  readonly connectors: ConnectorActions;
  /** The person may not change them. */
  readonly disabled?: boolean;
  /** Only what is there is signed in: none is added or removed. */
  readonly fixed?: boolean;
};

/**
 * Lists the connectors and ties each row to its actions. The record of each connector comes from
 * the props and its passing state from useConnectorRows, and both are matched by name. Missing
 * items mean loading, whereas an empty list means that there are none.
 */
export function ConnectorsSection({
  connectors,
  disabled = false,
  fixed = false,
}: ConnectorsSectionProps) {
  // Names the section by its heading. With fixed the heading isn't drawn, so the section takes an
  // aria-label instead of pointing to an id that isn't there.
  const heading = useId();
  // The dialog is mounted only while this is true, so each opening starts in the directory,
  // without an old error or a half-finished form.
  const [adding, setAdding] = useState(false);
  // Held by the section and not by the dialog or the rows, so an action can go on after the dialog
  // has closed.
  const rows = useConnectorRows(connectors);
  const { items, level, global } = connectors;
  return (
    <section
      {...(fixed ? { 'aria-label': 'Connectors' } : { 'aria-labelledby': heading })}
      className="flex min-w-0 flex-col gap-2 text-note"
    >
      {!fixed && (
        <div className="flex flex-wrap items-start justify-end gap-x-4 gap-y-2">
          <div className="min-w-60 flex-1">
            <h3 id={heading} className="font-semibold text-body">
              Connectors
            </h3>
            <p className="text-pretty text-muted-foreground">
              MCP servers that bots use as tools, like Linear or Notion. Someone signs each one in
              once, and bots that run with {whereOf(level)} share that sign-in.
            </p>
          </div>
          {!disabled && (
            <Button size="sm" variant="outline" onClick={() => setAdding(true)}>
              Add connector
            </Button>
          )}
        </div>
      )}
      {!items ? (
        <p role="status" className="flex items-center gap-2 text-muted-foreground">
          <QuietSpinner className="size-3.5" />
          Loading connectors…
        </p>
      ) : items.length ? (
        <Card label="Connectors list">
          {items.map((connector) => {
            // The name identifies a connector throughout: as the key, for looking up its state and
            // in each action. It has to be unique in the list, which is why the dialog works out a
            // free name for a listing before adding it.
            const { name } = connector;
            return (
              <ConnectorRow
                key={name}
                connector={connector}
                state={rows.stateOf(name)}
                disabled={disabled}
                fixed={fixed}
                onConnect={() => void rows.connect(name)}
                onCheck={() => void rows.check(name)}
                onCancelWait={() => rows.cancelWait(name)}
                onDisconnect={() => void rows.disconnect(name)}
                onRemove={() => void rows.remove(name)}
              />
            );
          })}
        </Card>
      ) : (
        <p className="text-muted-foreground">No connectors yet.</p>
      )}
      {!fixed && global && <Global {...global} />}
      {adding && (
        <AddConnectorDialog
          connectors={connectors}
          taken={items ?? []}
          onClose={() => setAdding(false)}
          onAdded={(name, client) => {
            // Closes the dialog first, so that the progress of the sign-in shows in the list
            // behind it. Adding and connecting are thus one step for the person.
            setAdding(false);
            // The client is handed on from the form for this first sign-in. The row's own connect
            // button passes just the name.
            void rows.connect(name, client);
          }}
        />
      )}
    </section>
  );
}

/**
 * Fits into the middle of the sentence above the list. A level named "staging" gives "the staging
 * environment", the global one gives "this server", and no level gives the same words the dialog
 * falls back to.
 */
function whereOf(level: ConnectorLevel | undefined): string {
  if (!level) return 'this environment';
  return level.slug === 'global' ? 'this server' : `the ${level.name} environment`;
}

/**
 * A list with a border, whose children have to be list items. The label is what tells the
 * environment's list from the global one for a screen reader.
 */
const Card = ({ label, children }: { label: string; children: ReactNode }) => (
  <ul aria-label={label} className="flex min-w-0 flex-col rounded-xl inset-ring inset-ring-border">
    {children}
  </ul>
);

/**
 * Shown below an environment's own connectors for information, so it takes no row actions. Changes
 * are made elsewhere, and without onManage the way there is left out.
 */
const Global = ({ items, onManage }: NonNullable<ConnectorActions['global']>) => (
  <>
    <div className="mt-2 flex flex-wrap items-start justify-end gap-x-4 gap-y-2">
      <p className="wrap-anywhere min-w-60 flex-1 text-pretty text-muted-foreground">
        <b className="font-semibold text-foreground">Global.</b> Bots on this server get these too.
        Add the same connector above to replace one here.
      </p>
      {onManage && (
        <Button size="sm" variant="ghost" onClick={() => onManage()}>
          Server settings
        </Button>
      )}
    </div>
    <Card label="Global connectors">
      {items.map((connector) => (
        <GlobalRow key={connector.name} connector={connector} />
      ))}
    </Card>
  </>
);

/**
 * Partial, so that a status without an entry falls back to "Not checked yet" in GlobalRow. The
 * ready status needs none, as it gets the mark instead.
 */
const NOT_READY: Partial<Record<Connector['status'], string>> = {
  needs_sign_in: 'Needs a sign-in',
  failed: 'Couldn’t connect',
};

/**
 * A row to look at, with neither menu nor buttons. It borrows ROW to match the rows above, but
 * gives just the general words for a failure and not the stored error.
 */
const GlobalRow = ({ connector: { name, url, command, status } }: { connector: Connector }) => (
  <li className={ROW}>
    <ConnectorIcon url={url} name={name} className="me-0.5" />
    <div className="min-w-28 flex-1">
      <p className="flex min-w-0 items-center gap-2 text-body">
        <span dir="auto" className="truncate font-semibold">
          {name}
        </span>
        <Badge variant="outline">Global</Badge>
      </p>
      <p className="truncate text-muted-foreground">
        {[hostOf(url), command].filter(Boolean).join(' · ')}
      </p>
    </div>
    {status === 'ready' ? (
      <DoneMark>Connected</DoneMark>
    ) : (
      <span className="min-w-0 truncate px-1 text-destructive">
        {NOT_READY[status] ?? 'Not checked yet'}
      </span>
    )}
  </li>
);
