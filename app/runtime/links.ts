/**
 * Deep links, kept back until the program can show where they lead.
 *
 * `follow` is given the parsed link. Of several that come too early, the last one counts.
 */
export function createLinks(scheme: string, follow: (url: URL) => Promise<void>) {
  const start = `${scheme}://`;
  let ready = false;
  let pending: string | undefined;

  async function open(text: string) {
    if (!text.startsWith(start) || !URL.canParse(text)) return;
    if (ready) await follow(new URL(text));
    else pending = text;
  }

  return {
    open,
    /** Opens the first link among a program's arguments. */
    async openFirst(commandLine: readonly string[]) {
      const link = commandLine.find((word) => word.startsWith(start));
      if (link) await open(link);
    },
    isReady: () => ready,
    setReady() {
      ready = true;
    },
    async openPending() {
      const link = pending;
      pending = undefined;
      if (link) await open(link);
    },
  };
}
