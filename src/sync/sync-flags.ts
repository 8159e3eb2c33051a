/** What can be switched off on this machine. */
export type SyncFlag =
  /** Pointers of the people who look at the same pane. */
  | 'presence.cursors'
  /** Those also outside the Cards board. */
  | 'presence.everywhere'
  /** Messages arrive over the sync socket. */
  | 'chat.messages'
  | 'composer.references'
  /** A card's text is written together. */
  | 'cards.text'
  | 'chat.list'
  /** Live topics are also heard over the sync socket. */
  | 'live.socket'
  /** The backend sends new answers by itself. */
  | 'live.queries';

/** On, unless this machine's local storage says "off" under "plenora.sync.<name>". */
export function syncFlag(name: SyncFlag): boolean {
  try {
    return localStorage.getItem(`plenora.sync.${name}`) !== 'off';
  } catch {
    // Storage can be out of reach; then nothing was ever switched off.
    return true;
  }
}
