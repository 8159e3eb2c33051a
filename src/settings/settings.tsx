/** The settings, put together from the pages, sections and rows that the features bring. */
import { useEffect, useRef } from 'react';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { serverLook } from '#src/servers/server-look.ts';
import {
  closeSettings,
  openSettings,
  type SettingsLocation,
  useSettingsAt,
} from '#src/settings-state.ts';
import { entriesOf } from '#src/workspace/features.ts';
import { usePlace } from '#src/workspace/place.ts';
import { DMS, type Place } from '#src/workspace/place-store.ts';
import { ServerFace } from '#storybook/src/components/app/servers/server-face.tsx';
import type { SettingsEntry } from '#storybook/src/components/app/settings/find-entries.ts';
import {
  SettingsDialog,
  type SettingsPage,
} from '#storybook/src/components/app/settings/settings-dialog.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

export function Settings() {
  const at = useSettingsAt();
  // Whoever comes next begins elsewhere.
  useEffect(() => closeSettings, []);
  return at && <OpenSettings at={at} />;
}

function OpenSettings({ at }: { at: SettingsLocation }) {
  const pages = usePlace(pagesIn);
  const sections = usePlace(namesOfSections);
  const server = usePlace((place) => place.server);
  useCloseElsewhere(at);
  const active = shownPage(at.page, pages);
  useTellLostPage(at.page, { active, serverId: server?._id });
  const shown = entriesOf('settingsSections').filter(({ name }) => sections.includes(name));
  const Detail = entriesOf('settingsPages').find(({ name }) => name === active)?.entry.Detail;
  const content = shown
    .filter(({ entry }) => entry.page === active)
    .map(({ name, entry: { View } }) => (
      <View key={isOfServer(active) ? `${server?._id}/${name}` : name} />
    ));

  return (
    <SettingsDialog
      open
      onOpenChange={(open) => open || closeSettings()}
      pages={pages}
      active={active}
      anchor={at.anchor}
      detail={at.detail}
      entries={shown.flatMap(({ entry }) => rowsOf(entry))}
      groupMarks={
        server?.icon
          ? { [server.name]: <ServerFace server={serverLook(server)} className="size-4" /> }
          : undefined
      }
      onSelect={openSettings}
    >
      <KeptTexts of={(isOfServer(active) && server?._id) || 'own'}>
        {Detail && at.detail !== undefined ? (
          <Detail id={at.detail} otherwise={content} />
        ) : (
          content
        )}
      </KeptTexts>
    </SettingsDialog>
  );
}

/**
 * A server's page doesn't turn into another server's, such as when the person was removed from the first:
 * what they were about to press there would be done to the other one.
 */
function useCloseElsewhere(at: SettingsLocation) {
  const sid = usePlace((place) => (place.sid === DMS ? undefined : place.sid));
  const was = useRef({ at, sid });
  useEffect(() => {
    const before = was.current;
    was.current = { at, sid: sid ?? before.sid };
    // Whoever opens a page anew means the server that they are in by now.
    if (at !== before.at || !before.sid || !sid || sid === before.sid) return;
    if (isOfServer(at.page)) closeSettings();
  }, [at, sid]);
}

type Shown = { active: string; serverId: string | undefined };

/** Others may take the right to a page away while it is open. Whoever is out of the server is told that. */
function useTellLostPage(wanted: string, { active, serverId }: Shown) {
  const was = useRef({ active, serverId });
  useEffect(() => {
    const before = was.current;
    was.current = { active, serverId };
    const isLost = before.active === wanted && active !== wanted;
    if (isLost && serverId && serverId === before.serverId) {
      toast('You no longer have access to that page.');
    }
  }, [wanted, active, serverId]);
}

const isOfServer = (page: string) =>
  entriesOf('settingsPages').some(({ name, entry }) => name === page && entry.group === 'server');

const sectionsIn = (place: Place) =>
  entriesOf('settingsSections').filter(({ entry }) => entry.applies?.(place) ?? true);

const namesOfSections = (place: Place) => sectionsIn(place).map(({ name }) => name);

/** Those that apply here and hold something. */
function pagesIn(place: Place): SettingsPage[] {
  const sections = sectionsIn(place);
  return entriesOf('settingsPages')
    .filter(
      ({ name, entry }) =>
        (entry.group !== 'server' || !!place.server) &&
        (entry.applies?.(place) ?? true) &&
        sections.some((section) => section.entry.page === name),
    )
    .map(({ name, entry: { label, icon, group, wide, Mark } }) => ({
      id: name,
      label: typeof label === 'string' ? label : label(place),
      icon,
      group: group === 'server' ? place.server?.name : group,
      wide,
      Mark,
    }));
}

/** Whoever may not manage the server still sees who is in it. */
function shownPage(wanted: string, pages: readonly SettingsPage[]): string {
  const there = (page: string) => pages.some(({ id }) => id === page);
  if (there(wanted)) return wanted;
  if (wanted === 'server' && there('server-people')) return 'server-people';
  return pages[0]?.id ?? 'profile';
}

const rowsOf = ({
  page,
  rows = [],
}: ReturnType<typeof sectionsIn>[number]['entry']): SettingsEntry[] =>
  rows
    .filter(({ applies }) => applies?.() ?? true)
    .map(({ anchor, label, keywords }) => ({ page, anchor, label, keywords }));
