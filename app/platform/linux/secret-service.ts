/** The desktop's key store: GNOME Keyring, KWallet or whichever answers for the secret service. */
import type { Place, SessionBus } from '#app/platform/linux/session-bus.ts';

const at = (path: string, kind: string): Place => ({
  destination: 'org.freedesktop.secrets',
  path,
  interface: `org.freedesktop.Secret.${kind}`,
});

const SERVICE = at('/org/freedesktop/secrets', 'Service');
const NOTHING = '/';
const ATTRIBUTES = { application: 'plenora' };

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
  const text = new dbus.Variant('s', '');
  const [, channel] = await call(SERVICE, 'OpenSession', 'sv', 'plain', text);

  const [open, locked] = await call(SERVICE, 'SearchItems', 'a{ss}', ATTRIBUTES);
  const item = open[0] ?? locked[0];
  if (item) {
    if (!open.length) await unlock(session, item, asking);
    const [secrets] = await call(SERVICE, 'GetSecrets', 'aoo', [item], channel);
    const [, , key] = secrets[item];
    return Buffer.from(key);
  }

  const [collection] = await call(SERVICE, 'ReadAlias', 's', 'default');
  if (collection === NOTHING) throw new Error('No default collection');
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
  await new Promise<void>((resolve, reject) => {
    const release = onSignal(prompt, 'Completed', (dismissed) => {
      release();
      if (dismissed) reject(new Error('The person closed the prompt'));
      else resolve();
    });
    call(prompt, 'Prompt', 's', '').catch(reject);
  }).finally(() => asking(false));
}
