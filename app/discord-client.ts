import type { DiscordLogin } from '#app/discord-presence.ts';

/** Logs in to the Discord program of this machine, under the app's own id there. */
export const discordLogin =
  (clientId: string | undefined): DiscordLogin =>
  async (disconnected) => {
    if (!clientId) throw new Error('No Discord application is set');
    const { Client } = await import('@xhayper/discord-rpc');
    const client = new Client({ clientId });
    await client.login();
    client.once('disconnected', disconnected);
    const { user } = client;
    if (!user) throw new Error('Discord has nobody signed in');
    return user;
  };
