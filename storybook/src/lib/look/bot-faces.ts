/**
 * The face that somebody chose for a bot, by the bot's id; every avatar of it draws from here.
 *
 * Screens write into it while they draw, so the avatars hear of it only afterwards.
 */
class BotFaces extends Map<string, string> {
  readonly #watchers = new Set<{ notify: () => void }>();
  #telling = false;

  override set(botId: string, face: string) {
    const changes = this.get(botId) !== face;
    super.set(botId, face);
    if (changes && !this.#telling) {
      this.#telling = true;
      queueMicrotask(() => this.#tell());
    }
    return this;
  }

  readonly watch = (notify: () => void) => {
    const watcher = { notify };
    this.#watchers.add(watcher);
    return () => {
      this.#watchers.delete(watcher);
    };
  };

  #tell() {
    this.#telling = false;
    for (const { notify } of [...this.#watchers]) notify();
  }
}

export const botFaces = new BotFaces();
