/** What the sync socket serves at present, so that the live stream needn't. */
export function createSyncTopics() {
  let channels = new Set<string>();
  let typing = false;
  let heard = new Set<string>();

  /** Its records arrive by themselves: nobody has to ask for them when the topic fires. */
  function syncCovers(topic: string): boolean {
    const [, kind, channel = ''] = /^(messages|typing):channel:(.*)$/s.exec(topic) ?? [];
    return channels.has(channel) && (kind === 'messages' || typing);
  }

  return {
    syncCovers,
    serves: (topic: string) => syncCovers(topic) || heard.has(topic),

    syncChannel: (channel: string) => channels.add(channel),
    leaveChannel: (channel: string) => channels.delete(channel),
    /** Not every backend sends who is typing: it counts from the first such record on. */
    syncTyping() {
      typing = true;
    },

    hear: (topic: string) => heard.add(topic),
    unhear: (topic: string) => heard.delete(topic),
    heard: () => [...heard],

    /** The socket is gone. */
    clear() {
      channels = new Set();
      typing = false;
      heard = new Set();
    },
  };
}
