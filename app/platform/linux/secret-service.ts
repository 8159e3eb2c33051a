/** The desktop's key store: GNOME Keyring, KWallet or whichever answers for the secret service. */
import { BUS, type Place, type SessionBus } from '#app/platform/linux/session-bus.ts';
import { createReleases } from '#common/releases.ts';

const at = (path: string, kind: string): Place => ({
  destination: 'org.freedesktop.secrets',
  path,
  interface: `org.freedesktop.Secret.${kind}`,
});

const SERVICE = at('/org/freedesktop/secrets', 'Service');
const NOTHING = '/';
const ATTRIBUTES = { application: 'plenora' };

/** Whoever starts us at the login starts the key store too, and that may take it a while. */
const TRIES = 8;

/** The key kept there, or `fresh` once it is kept; nothing where there is no key store to use. */
export async function secretServiceKey(
  session: SessionBus,
  fresh: Buffer,
  asking: (on: boolean) => void,
) {
  try {
    return await keepKey(session, fresh, asking);
  } catch {
    // No key store, or one that the person didn't unlock.
  }
}

async function keepKey(
  session: SessionBus,
  fresh: Buffer,
  asking: (on: boolean) => void,
): Promise<Buffer> {
  const { call, dbus } = session;
  const channel = await openChannel(session);

  const [open, locked] = await call(SERVICE, 'SearchItems', 'a{ss}', ATTRIBUTES);
  const item = open[0] ?? locked[0];
  if (item) {
    if (!open.length) await unlock(session, item, asking);
    const [secrets] = await call(SERVICE, 'GetSecrets', 'aoo', [item], channel);
    const [, , key] = secrets[item];
    return Buffer.from(key);
  }

  const [usual] = await call(SERVICE, 'ReadAlias', 's', 'default');
  const collection = usual === NOTHING ? await createCollection(session, asking) : usual;
  await unlock(session, collection, asking);
  const properties = {
    'org.freedesktop.Secret.Item.Label': new dbus.Variant('s', 'Plenora'),
    'org.freedesktop.Secret.Item.Attributes': new dbus.Variant('a{ss}', ATTRIBUTES),
  };
  const secret = [channel, Buffer.alloc(0), fresh, 'application/octet-stream'];
  const [, prompt] = await call(
    at(collection, 'Collection'),
    'CreateItem',
    'a{sv}(oayays)b',
    properties,
    secret,
    true,
  );
  await answerPrompt(session, prompt, asking);
  return fresh;
}

async function openChannel({ call, dbus }: SessionBus): Promise<string> {
  const text = new dbus.Variant('s', '');
  for (let tries = 1; ; tries++) {
    try {
      const [, channel] = await call(SERVICE, 'OpenSession', 'sv', 'plain', text);
      return channel;
    } catch (error) {
      // What is refused won't be granted later.
      if (error instanceof dbus.DBusError || tries === TRIES) throw error;
    }
  }
}

/** Whoever is logged in without a password has none until the first program needs it. */
async function createCollection(session: SessionBus, asking: (on: boolean) => void) {
  const label = new session.dbus.Variant('s', 'Default keyring');
  const properties = { 'org.freedesktop.Secret.Collection.Label': label };
  const [made, prompt] = await session.call(
    SERVICE,
    'CreateCollection',
    'a{sv}s',
    properties,
    'default',
  );
  await answerPrompt(session, prompt, asking);
  if (made !== NOTHING) return made;
  const [collection] = await session.call(SERVICE, 'ReadAlias', 's', 'default');
  return collection;
}

async function unlock(session: SessionBus, path: string, asking: (on: boolean) => void) {
  const [, prompt] = await session.call(SERVICE, 'Unlock', 'ao', [path]);
  await answerPrompt(session, prompt, asking);
}

/** The key store asks the person itself, for as long as they need. */
async function answerPrompt(
  { call, onSignal }: SessionBus,
  path: string,
  asking: (on: boolean) => void,
) {
  if (path === NOTHING) return;
  asking(true);
  const prompt = at(path, 'Prompt');
  const releases = createReleases();
  await new Promise<void>((resolve, reject) => {
    releases.add(
      onSignal(prompt, 'Completed', (dismissed) => {
        if (dismissed) reject(new Error('The person closed the prompt'));
        else resolve();
      }),
    );
    releases.add(
      onSignal(BUS, 'NameOwnerChanged', (name, _before, now) => {
        if (name === prompt.destination && !now) reject(new Error('The key store has ended'));
      }),
    );
    call(prompt, 'Prompt', 's', '').catch(reject);
  }).finally(() => {
    releases.release();
    asking(false);
  });
}
