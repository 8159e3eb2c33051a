/*
 * Checks how the app's key is kept in the desktop's secret service, by offering such a service on
 * a test bus and asking it over another connection. The service holds one secret and a few flags
 * in memory, and its prompt changes them as the chosen kind of person would. The tests set those
 * flags and then look at which key comes back and when the person is being asked.
 */
import { expect, test } from 'vitest';
import { secretServiceKey } from '#app/platform/linux/secret-service.ts';
import type { SessionBus } from '#app/platform/linux/session-bus.ts';
import { openTestBus } from '#app/platform/linux/testing/test-bus.ts';

const ROOT = '/org/freedesktop/secrets';
const COLLECTION = `${ROOT}/collection/login`;
const ITEM = `${COLLECTION}/1`;
const PROMPT = `${ROOT}/prompt/1`;

/** A key store that is locked at first, and asks the person before it opens. */
async function offerKeyStore({ bus, dbus }: SessionBus, person: 'agrees' | 'refuses' | 'waits') {
  let locked = true;
  let isStarting = false;
  let hasCollection = true;
  let isMaking = false;
  let kept: [string, Buffer, Buffer, string] | undefined;
  const { Interface } = dbus.interface;

  class Service extends Interface {
    /**
     * After `startLate` the first call gets a promise that never settles, so the caller has to
     * give up waiting by itself. The flag is cleared on the way, and the next call is answered.
     */
    OpenSession() {
      if (isStarting) {
        isStarting = false;
        return new Promise(() => {});
      }
      return [new dbus.Variant('s', ''), `${ROOT}/session/1`];
    }
    /**
     * The reply has two lists, the unlocked items and then the locked ones, so the same item
     * changes sides with the lock.
     */
    SearchItems() {
      const found = kept ? [ITEM] : [];
      return locked ? [[], found] : [found, []];
    }
    /**
     * While locked, nothing is opened at once and the caller gets a prompt to run. The path `/`
     * means that no prompt is needed.
     */
    Unlock(paths: string[]) {
      return locked ? [[], PROMPT] : [paths, '/'];
    }
    ReadAlias() {
      return hasCollection ? COLLECTION : '/';
    }
    /**
     * Nothing is made yet: `/` stands for the missing collection, which exists once the prompt has
     * been agreed to.
     */
    CreateCollection() {
      isMaking = true;
      return ['/', PROMPT];
    }
    GetSecrets() {
      if (locked) throw new dbus.DBusError('org.freedesktop.Secret.Error.IsLocked', 'locked');
      return { [ITEM]: kept };
    }
  }
  Service.configureMembers({
    methods: {
      OpenSession: { inSignature: 'sv', outSignature: 'vo' },
      SearchItems: { inSignature: 'a{ss}', outSignature: 'aoao' },
      Unlock: { inSignature: 'ao', outSignature: 'aoo' },
      ReadAlias: { inSignature: 's', outSignature: 'o' },
      CreateCollection: { inSignature: 'a{sv}s', outSignature: 'oo' },
      GetSecrets: { inSignature: 'aoo', outSignature: 'a{o(oayays)}' },
    },
  });

  class Collection extends Interface {
    CreateItem(_properties: object, secret: [string, Buffer, Buffer, string]) {
      if (locked) throw new dbus.DBusError('org.freedesktop.Secret.Error.IsLocked', 'locked');
      // A later item replaces the earlier one, so a caller that stored its key again would be
      // found out by the tests that offer `second`.
      kept = secret;
      return [ITEM, '/'];
    }
  }
  Collection.configureMembers({
    methods: { CreateItem: { inSignature: 'a{sv}(oayays)b', outSignature: 'oo' } },
  });

  class Prompt extends Interface {
    /**
     * Someone who waits leaves the call answered but `Completed` unsent. Otherwise the signal goes
     * out before this method returns, so a caller has to be listening before it calls. Refusing
     * leaves the store locked, and that same value tells that the prompt was dismissed.
     */
    Prompt() {
      if (person === 'waits') return;
      locked = person === 'refuses';
      if (!locked && isMaking) hasCollection = true;
      this.Completed(locked);
    }
    Completed(dismissed: boolean) {
      return [dismissed, new dbus.Variant('s', '')];
    }
  }
  Prompt.configureMembers({
    methods: { Prompt: { inSignature: 's' } },
    signals: { Completed: { signature: 'bv' } },
  });

  // The objects are exported before the name is taken, so whoever finds the name finds them too.
  bus.export(ROOT, new Service('org.freedesktop.Secret.Service'));
  bus.export(COLLECTION, new Collection('org.freedesktop.Secret.Collection'));
  bus.export(PROMPT, new Prompt('org.freedesktop.Secret.Prompt'));
  await bus.requestName('org.freedesktop.secrets');
  return {
    lock() {
      locked = true;
    },
    /** As it is for people who log in without a password. */
    empty() {
      hasCollection = false;
    },
    /** Whoever asks first gets no answer. */
    startLate() {
      isStarting = true;
    },
  };
}

const first = Buffer.alloc(32, 1);
const second = Buffer.alloc(32, 2);

test('keeps the first key and gives it back, once the person has unlocked the store', async () => {
  const { connect } = await openTestBus();
  const store = await offerKeyStore(await connect(), 'agrees');
  const app = await connect();
  const asks: boolean[] = [];
  const asked = (on: boolean) => void asks.push(on);

  expect(await secretServiceKey(app, first, asked)).toEqual(first);
  // Another key is offered, but the stored one wins. The store is open by now, so the two calls
  // together make a single pair of asks.
  expect(await secretServiceKey(app, second, asked)).toEqual(first);
  expect(asks).toEqual([true, false]);
  store.lock();
  expect(await secretServiceKey(app, second, asked)).toEqual(first);
});

test('there is no key where the person keeps the store locked, or where there is none', async () => {
  const { connect } = await openTestBus();
  const app = await connect();
  const asked = () => {};

  // Nobody owns the service's name on this bus yet.
  expect(await secretServiceKey(app, first, asked)).toBeUndefined();
  await offerKeyStore(await connect(), 'refuses');
  expect(await secretServiceKey(app, first, asked)).toBeUndefined();
});

test('a key store that has no place for secrets yet gets one', async () => {
  const { connect } = await openTestBus();
  const store = await offerKeyStore(await connect(), 'agrees');
  // The store is locked as well as empty. Agreeing to the prompt for a new collection settles
  // both, as it clears the lock and sets `hasCollection`.
  store.empty();
  const app = await connect();
  expect(await secretServiceKey(app, first, () => {})).toEqual(first);
  expect(await secretServiceKey(app, second, () => {})).toEqual(first);
});

test('a key store that is still starting is asked again', async () => {
  const { connect } = await openTestBus();
  const store = await offerKeyStore(await connect(), 'agrees');
  store.startLate();
  expect(await secretServiceKey(await connect(), first, () => {})).toEqual(first);
});

test('a key store that ends while the person is asked keeps nobody waiting', async () => {
  const { connect } = await openTestBus();
  const store = await connect();
  await offerKeyStore(store, 'waits');
  let isAsking: boolean | undefined;
  const key = secretServiceKey(await connect(), first, (on) => {
    isAsking = on;
  });
  // The store may go only once the prompt is open; sooner, the test would show just a missing
  // store. It has a connection of its own, so the app stays on the bus and can notice.
  await expect.poll(() => isAsking).toBe(true);
  store.bus.disconnect();
  await expect.poll(() => isAsking).toBe(false);
  expect(await key).toBeUndefined();
});
