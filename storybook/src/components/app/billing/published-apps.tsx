/** Apps that bots have published, with their domains and who gets in. */
import { type ReactNode, useState } from 'react';
import type {
  AppDomain,
  AppDomains as DomainState,
  PublishedApp,
} from '#backend/records/published-app.ts';
import { ChoiceMenu } from '#storybook/src/components/app/choice-menu.tsx';
import { SettingRow, STACKS } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingSwitch } from '#storybook/src/components/app/settings/setting-switch.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Disclosure } from '#storybook/src/components/ui/disclosure.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { shortDateYear } from '#storybook/src/lib/format-time.ts';

/**
 * The menu in `MoveApp` shows `name`, and the `id` is what goes to `onMove`.
 */
type Server = { readonly id: string; readonly name: string };

/** The page that it stands on has its title. */
type PublishedAppsProps = {
  /**
   * Goes to the section above the rows, and shows whether or not there are apps.
   */
  readonly description: string;
  /**
   * The rows keep this order. With none, only the `empty` text is drawn.
   */
  readonly apps: readonly PublishedApp[];
  /** Stands where there are none. */
  readonly empty: string;
  /** What unfolds under an app. It is made only then. */
  readonly detail?: ((app: PublishedApp) => ReactNode) | undefined;
  /**
   * Without this, or with an empty `servers`, the rows have no move control at all.
   */
  readonly move?:
    | {
        readonly servers: readonly Server[];
        /** The button waits for it. */
        readonly onMove: (projectId: string, serverId: string) => unknown;
      }
    | undefined;
};

/**
 * Draws a row for each app, keyed by `projectId`. `detail` reaches `Folded` as a function, so that
 * nothing below an app is made before somebody unfolds it. The `!!` before the server count
 * matters: React leaves out `false`, but would print a bare 0 in the row of an app that has
 * nowhere to go.
 */
export const PublishedApps = ({ description, apps, empty, detail, move }: PublishedAppsProps) => (
  <SettingsSection description={description}>
    {!apps.length && (
      <p data-setting="apps" className="text-muted-foreground">
        {empty}
      </p>
    )}
    {apps.map((app) => (
      <div key={app.projectId} className="flex min-w-0 flex-col">
        <SettingRow label={app.slug} anchor="apps" hint={<AppLine app={app} />} className={STACKS}>
          {!!move?.servers.length && <MoveApp app={app} {...move} />}
        </SettingRow>
        {detail && <Folded label="Domain and sign-in">{() => detail(app)}</Folded>}
      </div>
    ))}
  </SettingsSection>
);

const AppLine = ({ app: { url, by, at, protected: isProtected } }: { app: PublishedApp }) => (
  <>
    {url ? (
      <a href={url} target="_blank" rel="noopener noreferrer" className="text-primary underline">
        {url.replace(/^https?:\/\//, '')}
      </a>
    ) : (
      'No address yet'
    )}
    {` · ${by} published it on ${shortDateYear(at)}`}
    {isProtected && ' · company sign-in'}
  </>
);

/**
 * Takes a function for its content instead of ready elements: elements passed in would already
 * have been made by the caller, and whatever `detail` does to make them would run for every app in
 * the list.
 */
function Folded({ label, children }: { label: string; children: () => ReactNode }) {
  // Turns true at the first unfolding and stays true, because `open && …` skips the setter when
  // the row is folded again. Tying it to the current open state would drop the content, and
  // whatever was typed in it, at each folding.
  const [opened, setOpened] = useState(false);
  return (
    <Disclosure label={label} onOpenChange={(open) => open && setOpened(true)}>
      {opened && children()}
    </Disclosure>
  );
}

/**
 * `NonNullable` takes off the `undefined` of the optional `move`, so `PublishedApps` can spread
 * its `move` here once it has seen that there are servers.
 */
type MoveAppProps = NonNullable<PublishedAppsProps['move']> & { readonly app: PublishedApp };

/**
 * Moving takes two steps: the menu only remembers a server, and the button then calls `onMove`
 * with the app's `projectId` and that server.
 */
function MoveApp({ app: { projectId, slug }, servers, onMove }: MoveAppProps) {
  // An empty string stands for no choice yet, and the menu gets the same value when nothing is
  // picked.
  const [chosen, setChosen] = useState('');
  // The menu works with `value` and `label`, so the server's id becomes the value that `setChosen`
  // gets back.
  const items = servers.map(({ id, name }) => ({ value: id, label: name }));
  // Looks the choice up in the current servers at each render, so a server that has left the list
  // can't be moved to. If `s2` was chosen and only `s1` remains, this is undefined: the menu falls
  // back to its empty value and the button is disabled, though `chosen` still holds `s2`.
  const picked = servers.find(({ id }) => id === chosen)?.id;
  return (
    <div className="flex min-w-0 items-center gap-2">
      <ChoiceMenu
        label={`Move ${slug} to a server`}
        className="w-44 min-w-0"
        items={items}
        value={picked ?? ''}
        onValueChange={setChosen}
        placeholder="Move to a server"
      />
      <Button
        variant="outline"
        disabled={!picked}
        data-agent-confirm={`${slug} moves to the server and stays there if you leave`}
        onClick={() => picked && onMove(projectId, picked)}
      >
        Move
      </Button>
    </div>
  );
}

type AppDomainsProps = {
  /** Nothing while it loads. */
  readonly state: DomainState | undefined;
  /**
   * Without it the domains can still be read, but the form, the Check and Remove buttons and the
   * sign-in switch are left out.
   */
  readonly canChange: boolean;
  /** Tells whether it went through: until then, the domain stays in its field. */
  readonly onAdd: (hostname: string) => Promise<boolean>;
  /** The buttons wait for both. */
  readonly onCheck: (domainId: string) => unknown;
  /**
   * Gets the whole domain, so the caller has its hostname at hand as well as its id.
   */
  readonly onRemove: (domain: AppDomain) => unknown;
  /**
   * Gets the state that is wanted, straight from the switch.
   */
  readonly onProtect: (on: boolean) => void;
};

/**
 * Shows the domains first, then the form for another one, then who gets in. What remains in `on`
 * is `onCheck` and `onRemove`, which pass untouched to each `Domain`.
 */
export function AppDomains({ state, canChange, onAdd, onProtect, ...on }: AppDomainsProps) {
  const [typed, setTyped] = useState('');
  // Has to stay below the hook: React needs the same hooks in the same order at each render,
  // whether the state has loaded or not.
  if (!state) return <p role="status">Checking with Platform…</p>;
  // Here `protected` holds the email domains that are let in, and is undefined while company
  // sign-in is off.
  const { domains, signInDomains, protected: admitted } = state;
  // This is what gets sent and what the button's state depends on, so a field with only spaces
  // can't be added. The field itself keeps the text as it was typed.
  const hostname = typed.trim();
  // Runs from the button's click, while the form's own handler only keeps the browser from loading
  // a new page. `typed` is the text at the time of the click and `now` the text when the answer
  // comes. If `a.example.com` was sent and the field reads `b.example.com` by then, the two differ
  // and the field is left alone. An answer of false also leaves it, ready for another try.
  async function add() {
    // Whoever writes on meanwhile hasn't added that.
    if (await onAdd(hostname)) setTyped((now) => (now === typed ? '' : now));
  }
  return (
    <div className="flex min-w-0 flex-col gap-3 text-note">
      {domains.map((domain) => (
        <Domain key={domain.domainId} domain={domain} canChange={canChange} {...on} />
      ))}
      {canChange && (
        <form
          onSubmit={(submit) => submit.preventDefault()}
          className="flex min-w-0 flex-wrap items-center gap-2"
        >
          <Input
            aria-label="Custom domain"
            placeholder="app.example.com"
            autoComplete="off"
            spellCheck={false}
            maxLength={253}
            className="min-w-40 flex-1"
            value={typed}
            onValueChange={setTyped}
          />
          <Button
            type="submit"
            variant="outline"
            disabled={!hostname}
            data-agent-confirm={`Opens this app to everybody at ${hostname}`}
            onClick={add}
          >
            Add domain
          </Button>
        </form>
      )}
      <CompanySignIn
        canChange={canChange}
        admitted={admitted}
        signInDomains={signInDomains}
        onProtect={onProtect}
      />
    </div>
  );
}

/**
 * Picked from the parent's props, so the handlers can't drift apart from what `AppDomains` passes
 * on.
 */
type DomainProps = Pick<AppDomainsProps, 'canChange' | 'onCheck' | 'onRemove'> & {
  readonly domain: AppDomain;
};

/**
 * One domain with its state, its buttons and, while it waits, the DNS record that somebody has to
 * add.
 */
function Domain({ domain, canChange, onCheck, onRemove }: DomainProps) {
  const { domainId, hostname, status, dns } = domain;
  // Any status other than `active` counts as waiting. That brings up the Check button, and the
  // instructions too if the domain comes with a `dns` record.
  const isLive = status === 'active';
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <div className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1">
        <b className="wrap-anywhere font-medium">{hostname}</b>
        <span className="wrap-anywhere min-w-0 text-muted-foreground">
          {isLive ? 'Live' : 'Waiting for DNS'}
        </span>
        {canChange && (
          <span className="ms-auto flex min-w-0 max-w-full flex-wrap gap-1">
            {!isLive && (
              <Button size="sm" variant="ghost" onClick={() => onCheck(domainId)}>
                Check
              </Button>
            )}
            <Button
              size="sm"
              variant="ghost"
              aria-label={`Remove ${hostname}`}
              data-agent-confirm={`${hostname} stops pointing at this app`}
              onClick={() => onRemove(domain)}
            >
              Remove
            </Button>
          </span>
        )}
      </div>
      {!isLive && dns && (
        <p className="wrap-anywhere text-pretty text-muted-foreground">
          At the company that runs DNS for {hostname}, add a <b>{dns.type}</b> record named{' '}
          <code>{dns.name}</code> that points to <code>{dns.target}</code>. It can take from a few
          minutes to a day to reach everyone. Then choose Check.
        </p>
      )}
    </div>
  );
}

type CompanySignInProps = Pick<AppDomainsProps, 'canChange' | 'onProtect'> & {
  /**
   * The email domains that are let in now. Undefined means that sign-in is off.
   */
  readonly admitted: readonly string[] | undefined;
  /**
   * The domains that the hint names while sign-in is off, so people see who would get in before
   * they turn it on.
   */
  readonly signInDomains: readonly string[];
};

/**
 * Sign-in that is already on is shown even if `signInDomains` is empty, so somebody who may change
 * it can still turn it off.
 */
function CompanySignIn({ canChange, admitted, signInDomains, onProtect }: CompanySignInProps) {
  // Sign-in is off and there is no domain to turn it on with, so advice takes the place of a
  // switch. This comes before the check of `canChange`, so people who can't change anything read
  // it as well.
  if (!admitted && !signInDomains.length) {
    return (
      <p className="text-pretty text-muted-foreground">
        To keep this app to your company, add a company email domain to the server, or verify your
        email for your own app.
      </p>
    );
  }
  // The hint prefers the domains in force and falls back to those that could be used. With
  // `admitted` undefined and `signInDomains` holding `example.com`, it names `example.com` beside
  // a switch that is off.
  if (canChange) {
    return (
      <SettingSwitch
        label="Company sign-in"
        hint={`Only people signed in with an email at ${(admitted ?? signInDomains).join(', ')} get in.`}
        checked={!!admitted}
        confirm="Changes who gets into this app"
        onCheckedChange={onProtect}
      />
    );
  }
  // Somebody who can't change it gets a plain sentence while sign-in is on, and nothing while it
  // is off.
  return admitted ? <p>Only people with an email at {admitted.join(', ')} get in.</p> : null;
}
