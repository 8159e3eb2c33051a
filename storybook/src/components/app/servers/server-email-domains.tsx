/*
 * Lists the email domains that limit who may join and lets the viewer add the domain of their own
 * address. The component keeps no state: the domains, the viewer's domain and the people outside
 * come in as props, and each button only calls back with a domain. A row therefore appears or goes
 * when the parent passes a new list.
 */
import { SettingAction } from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

/**
 * `own` decides the lower part. Undefined asks the viewer to verify an email, a domain not yet
 * listed gets the Add button, and one already listed gets neither.
 */
type ServerEmailDomainsProps = {
  /**
   * Each entry is also the React key, so it must be unique. `own` is compared with `includes`,
   * which is exact: a different spelling or case counts as another domain. While the list is
   * empty, the note about people outside stays hidden even if `outside` has names.
   */
  readonly domains: readonly string[];
  /** That of the viewer's own verified address. */
  readonly own?: string | undefined;
  /** Who is here without a verified address at any of them. */
  readonly outside: readonly { readonly name: string }[];
  /** The buttons wait for both. */
  readonly onAdd: (domain: string) => unknown;
  /**
   * Gets the domain exactly as it stands in `domains`.
   */
  readonly onRemove: (domain: string) => unknown;
};

/** Whose people may join a business server. */
export const ServerEmailDomains = ({
  domains,
  own,
  outside,
  onAdd,
  onRemove,
}: ServerEmailDomainsProps) => (
  <SettingsSection
    title="Company email domains"
    description="With a domain here, only people with a verified email at it can join, invite or not. Bots can still be added."
  >
    {domains.map((domain) => (
      <SettingRow key={domain} label={domain} hint="People with a verified email here can join.">
        <Button
          size="sm"
          variant="ghost"
          aria-label={`Remove ${domain}`}
          data-agent-confirm={`Lets people without an email at ${domain} join again`}
          onClick={() => onRemove(domain)}
        >
          Remove
        </Button>
      </SettingRow>
    ))}
    {own === undefined && (
      <p data-setting="server-email-domains">Verify your email to add your company's domain.</p>
    )}
    {own !== undefined && !domains.includes(own) && (
      <SettingAction
        id="server-email-domains"
        label={`Add ${own}`}
        hint="Your own verified email's domain. Someone at another domain adds theirs."
        action="Add"
        confirm={`Lets only people with an email at ${own} join`}
        onClick={() => onAdd(own)}
      />
    )}
    {domains.length > 0 && outside.length > 0 && (
      <p className="wrap-anywhere text-muted-foreground text-note">
        {outside.length === 1 ? "1 person here doesn't" : `${outside.length} people here don't`}{' '}
        have a verified email at {domains.length === 1 ? 'this domain' : 'these domains'}, and they
        stay: {outside.map(({ name }) => name).join(', ')}.
      </p>
    )}
  </SettingsSection>
);
