/*
 * Draws one connector as a row, from its stored record and from the passing state of whatever is
 * being done with it. The passing state comes first: while somebody is signing in or a check runs,
 * the row says so, whatever the last known status was. From the same two inputs the row works out
 * a line of detail, one main button, a menu for the rest and, once ready, a foldable list of
 * tools. Nothing is kept here; each press goes out through a callback, and the outcome comes back
 * as new props.
 */
import { Ellipsis } from 'lucide-react';
import type { Connector, ConnectorTool } from '#backend/records/connector.ts';
import { ConnectorIcon } from '#storybook/src/components/app/connector-icon.tsx';
import {
  BRAND_BUTTON,
  hostOf,
} from '#storybook/src/components/app/project-connectors/connector-actions.ts';
import { DoneMark } from '#storybook/src/components/app/project-connectors/done-mark.tsx';
import type { ConnectorRowState } from '#storybook/src/components/app/project-connectors/use-connector-rows.ts';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { connectorBrandStyle } from '#storybook/src/lib/brands/connector-services.ts';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * Exported so that the rows of global connectors line up with these. The line between rows is
 * drawn by a before element on each row but the first, so rows have to be direct siblings within
 * one list.
 */
export const ROW =
  'relative flex min-h-13.5 flex-wrap items-center gap-x-2.5 gap-y-1 py-2 ps-3.5 pe-2 text-note not-first:before:absolute not-first:before:inset-x-3.5 not-first:before:top-0 not-first:before:h-px not-first:before:bg-border';

/**
 * The whole set is handed on to Action and More, and each takes what it needs from it.
 */
type ConnectorRowProps = {
  readonly connector: Connector;
  /**
   * What is going on with this row at the moment, as against connector, which is what is stored.
   * It carries the wait for the browser, the running action and the last error.
   */
  readonly state: ConnectorRowState;
  /**
   * The person may not change connectors. Connecting, disconnecting and removing are closed to
   * them, but checking stays open.
   */
  readonly disabled: boolean;
  /**
   * Takes away Remove and nothing else: the connector can still be signed in, checked and
   * disconnected.
   */
  readonly fixed: boolean;
  readonly onConnect: () => void;
  readonly onCheck: () => void;
  readonly onCancelWait: () => void;
  readonly onDisconnect: () => void;
  readonly onRemove: () => void;
};

/** One connector: how it stands, what it can do, and the one thing to do next. */
export function ConnectorRow(props: ConnectorRowProps) {
  const { connector, state } = props;
  const { name, url, status, tools, replacesGlobal } = connector;
  const detail = detailOf(connector, state);
  // Red only while the failure is what the detail line tells. During a new check of a failed
  // connector the line reads "Checking…", and that shouldn't look like an error.
  const failed = status === 'failed' && !state.waiting && state.busy !== 'check';
  return (
    <li style={connectorBrandStyle(url)} className={ROW}>
      <ConnectorIcon url={url} name={name} className="me-0.5" />
      <div className="min-w-28 flex-1">
        <p className="flex min-w-0 items-center gap-2 text-body">
          <span dir="auto" className="truncate font-semibold">
            {name}
          </span>
          {replacesGlobal && <Badge variant="outline">Replaces global</Badge>}
        </p>
        <p
          role="status"
          title={detail}
          className={cn('truncate text-muted-foreground', failed && 'text-destructive')}
        >
          {detail}
        </p>
      </div>
      <span className="ms-auto flex min-w-0 max-w-full items-center gap-1.5 *:data-[size=sm]:min-w-0 *:data-[size=sm]:shrink">
        {(state.waiting || state.busy === 'check') && <QuietSpinner className="text-primary" />}
        <Action {...props} />
        <More {...props} />
      </span>
      {state.error && (
        <p role="alert" className="wrap-anywhere basis-full ps-11 pb-1 text-destructive">
          {state.error}
        </p>
      )}
      {status === 'ready' && tools.length > 0 && <Tools name={name} tools={tools} />}
    </li>
  );
}

/**
 * Puts the state into one line. The order matters: waiting and a running check are tested before
 * the status, because the status is still that of the last attempt. The result is also the title
 * of the paragraph, since a long line gets cut off.
 */
function detailOf(
  { url, status, error, tools, command }: Connector,
  { waiting, busy }: ConnectorRowState,
): string {
  if (waiting) return 'Finish signing in in your browser. This updates by itself.';
  if (busy === 'check') return 'Checking…';
  switch (status) {
    case 'ready': {
      const count = tools.length === 1 ? '1 tool' : `${tools.length} tools`;
      // Empty parts drop out before joining, so no separator is left hanging. With two tools and
      // no command the line is the host, then "2 tools", with one dot between them.
      return [hostOf(url), count, command].filter(Boolean).join(' · ');
    }
    case 'needs_sign_in':
      // The stored error says more than the general sentence, so it wins; an empty one falls
      // through to the default words.
      return error || 'Needs a sign-in';
    case 'failed':
      return `Couldn’t connect: ${error || 'no answer'}`;
    // Any other status has no result to tell of yet, so the address has to do.
    default:
      return hostOf(url);
  }
}

/**
 * Picks the one next step by status. Only the wait for the browser goes before it; other running
 * actions leave the button where it is and disable it.
 */
function Action({
  connector: { name, url, status, signedIn },
  state: { waiting, busy },
  disabled,
  onConnect,
  onCheck,
  onCancelWait,
}: ConnectorRowProps) {
  // Cancel isn't tied to disabled or busy, so there is a way out of the wait even if the sign-in
  // is never finished in the browser.
  if (waiting) {
    return (
      <Button size="sm" variant="ghost" onClick={() => onCancelWait()}>
        Cancel
      </Button>
    );
  }
  switch (status) {
    case 'ready':
      return <DoneMark>Connected</DoneMark>;
    // The button stays focusable when it is disabled by a running action, so that the focus isn't
    // lost after pressing it. Where the person may not change connectors it is simply disabled.
    case 'needs_sign_in':
      return (
        <Button
          size="sm"
          aria-label={`Connect ${name}`}
          data-agent-confirm={`Opens ${name} to sign in`}
          disabled={disabled || !!busy}
          focusableWhenDisabled={!!busy}
          onClick={() => onConnect()}
          className={connectorBrandStyle(url) && BRAND_BUTTON}
        >
          {busy === 'connect' ? 'Opening…' : 'Connect'}
        </Button>
      );
    // With a sign-in at hand, trying the connection again may be enough, so this runs a check.
    // Without one it has to start with signing in.
    case 'failed':
      return (
        <Button
          size="sm"
          variant="outline"
          aria-label={`Reconnect ${name}`}
          data-agent-confirm={`Opens ${name} to sign in`}
          disabled={disabled || !!busy}
          focusableWhenDisabled={!!busy}
          onClick={() => (signedIn ? onCheck() : onConnect())}
        >
          Reconnect
        </Button>
      );
    // Here disabled is left out on purpose of the condition: a check changes nothing about the
    // sign-in, so whoever sees the row may run one.
    default:
      return (
        <Button
          size="sm"
          variant="outline"
          aria-label={`Check ${name}`}
          disabled={!!busy}
          focusableWhenDisabled
          onClick={() => onCheck()}
        >
          Check
        </Button>
      );
  }
}

/**
 * What isn't allowed is left out of the menu and not greyed out. "Check again" is there for
 * everybody, so the menu is never empty. "Sign in again" is missing while a sign-in is needed,
 * because the row's main button does that already.
 */
function More({
  connector: { name, status, signedIn },
  disabled,
  fixed,
  onConnect,
  onCheck,
  onDisconnect,
  onRemove,
}: ConnectorRowProps) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={`More for ${name}`}
        render={<Button variant="ghost" size="icon-sm" />}
      >
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onSelect={() => onCheck()}>Check again</DropdownMenuItem>
        {!disabled && status !== 'needs_sign_in' && (
          <DropdownMenuItem onSelect={() => onConnect()}>Sign in again</DropdownMenuItem>
        )}
        {!disabled && signedIn && (
          <DropdownMenuItem
            data-agent-confirm={`Signs ${name} out. Bots lose its tools until someone connects it again.`}
            onSelect={() => onDisconnect()}
          >
            Disconnect
          </DropdownMenuItem>
        )}
        {!disabled && !fixed && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem
              variant="destructive"
              data-agent-confirm={`Removes ${name} and its sign-in from this environment.`}
              onSelect={() => onRemove()}
            >
              Remove
            </DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * Splits the tools by whether they declare themselves read-only. With five tools of which two do,
 * the lists read "Reads · 2" and "Changes · 3".
 */
function Tools({ name, tools }: { name: string; tools: readonly ConnectorTool[] }) {
  const reads = tools.filter(({ readOnly }) => readOnly === true);
  // Tests for anything but true, so a tool that doesn't say goes with those that may change
  // something. Together the two filters cover each tool exactly once. If no tool is marked as a
  // read, this list is called "Tools", as the split would tell nothing.
  const others = tools.filter(({ readOnly }) => readOnly !== true);
  return (
    <Collapsible className="@container min-w-0 basis-full ps-11 pe-2">
      <CollapsibleTrigger className="flex min-h-6.5 max-w-full items-center gap-1.5 rounded-xs text-muted-foreground">
        <FoldArrow className="size-3.25" />
        <span dir="auto" className="truncate">
          Tools from {name}
        </span>
      </CollapsibleTrigger>
      <CollapsibleContent>
        <div className="grid gap-x-5 gap-y-2 pt-0.75 pb-1 @md:grid-cols-2">
          <ToolList label="Reads" title={`${name} reads`} tools={reads} />
          <ToolList
            label={reads.length ? 'Changes' : 'Tools'}
            title={reads.length ? `${name} changes` : `${name} tools`}
            tools={others}
          />
        </div>
      </CollapsibleContent>
    </Collapsible>
  );
}

type ToolListProps = {
  readonly label: string;
  /** What it is called for those who don't see where it stands. */
  readonly title: string;
  readonly tools: readonly ConnectorTool[];
};

/**
 * An empty list gives false, which React draws as nothing, so Tools can pass both lists without
 * looking. The name is the key, so it has to be unique within a list.
 */
export const ToolList = ({ label, title, tools }: ToolListProps) =>
  tools.length > 0 && (
    <div className="min-w-0">
      <p className="font-medium text-caption text-muted-foreground">
        {label} · {tools.length}
      </p>
      <ul aria-label={title}>
        {tools.map(({ name, description }) => (
          <li key={name} className="py-0.5">
            <code className="wrap-anywhere block font-mono text-caption">{name}</code>
            {description && (
              <span className="wrap-anywhere line-clamp-2 text-caption text-muted-foreground">
                {description}
              </span>
            )}
          </li>
        ))}
      </ul>
    </div>
  );
