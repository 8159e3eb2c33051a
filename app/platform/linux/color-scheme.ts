import type { SessionBus } from '#app/platform/linux/session-bus.ts';

const PORTAL = {
  destination: 'org.freedesktop.portal.Desktop',
  path: '/org/freedesktop/portal/desktop',
  interface: 'org.freedesktop.portal.Settings',
};
const GROUP = 'org.freedesktop.appearance';
const KEY = 'color-scheme';
const DARK = 1;

/** Tells whether the desktop prefers dark, now and on every change; never where it has no say. */
export function watchColorScheme({ call, onSignal }: SessionBus, hear: (dark: boolean) => void) {
  /** The value comes in one or two wrappings. */
  const tell = (value: unknown) => {
    let inner = value;
    while (inner && typeof inner === 'object' && 'value' in inner) inner = inner.value;
    hear(inner === DARK);
  };
  call(PORTAL, 'Read', 'ss', GROUP, KEY).then(
    ([value]) => tell(value),
    () => {},
  );
  return onSignal(PORTAL, 'SettingChanged', (group, key, value) => {
    if (group === GROUP && key === KEY) tell(value);
  });
}
