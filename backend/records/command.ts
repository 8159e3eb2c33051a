/** What a connector lets people ask for by a word in a channel. */
export type ConnectorCommand = { command: string; name: string; host: string; ready: boolean };
