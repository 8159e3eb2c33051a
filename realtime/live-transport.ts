import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { LiveStream } from '#realtime/live-stream.ts';

type Topic = {
  listeners: ReturnType<typeof createWatchers>;
  stop: Promise<() => Promise<void>>;
};

/**
 * Lets any number of listeners share one stream, and one subscription for each topic.
 *
 * `connect` is called with the first topic. It gets what to call whenever an event source opens.
 */
export function createLiveTransport(
  connect: (onOpen: () => void) => Pick<LiveStream, 'subscribe'>,
) {
  const topics = new Map<string, Topic>();
  const reconnects = createWatchers();
  let stream: ReturnType<typeof connect> | undefined;
  let opened = false;

  function onOpen() {
    if (opened) reconnects.notify();
    opened = true;
  }

  function listenTo(topic: string): Topic {
    stream ??= connect(onOpen);
    const listeners = createWatchers();
    const onEvent = () => listeners.notify();
    const held = { listeners, stop: stream.subscribe({ id: topic, topic, onEvent }) };
    topics.set(topic, held);
    return held;
  }

  return {
    /** When the topic is refused, `onFailure` tells so and nothing is heard any more. */
    subscribe(topic: string, onEvent: () => void, onFailure: (failure: unknown) => void): Release {
      const held = topics.get(topic) ?? listenTo(topic);
      const leave = held.listeners.add(onEvent);

      function release() {
        leave();
        if (held.listeners.size() || topics.get(topic) !== held) return;
        topics.delete(topic);
        // Whatever goes wrong here, nobody listens any more.
        held.stop.then((stop) => stop()).catch(() => {});
      }
      held.stop.catch((failure: unknown) => {
        release();
        onFailure(failure);
      });
      return release;
    },

    /** Events may have been missed while the stream was gone. */
    onReconnect: reconnects.add,
  };
}
