/*
 * Gives the bot of the server that is for everybody a connector that is ready from the start. It
 * makes an environment, attaches it to the bot's home, and writes the connector's row itself, with
 * a sealed token of the server's owner, so that no browser has to take part. Without that server
 * or its bot it does nothing.
 */
import { BOT } from '#backend/local/community/people.ts';
import type { SignIn } from '#backend/local/connectors/sign-in.ts';
import { attach, makeEnvironment } from '#backend/local/environments/environments.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { LIST_PATH } from '#backend/local/tool-server/sign-in.ts';
import { issueToken } from '#backend/local/tool-server/tokens.ts';
import { keptListTools } from '#backend/local/tool-server/tools.ts';

const NAME = 'Tool list';

/** Connects the workshop's bot to the list of tools, in the name of who owns the workshop. */
export function connectPip(backend: Backend) {
  const { tables, safe, now } = backend;
  const server = tables.servers.find(({ for_everybody }) => for_everybody);
  const bot = tables.bots.find(({ name, room }) => name === BOT.name && room === server?._id);
  if (!server || !bot) return;
  const home = `user:${bot.id}`;
  const environment = makeEnvironment(backend, {
    name: bot.name,
    server_id: server._id,
    by_id: server.owner_id,
    home,
    connectors: [{ name: NAME, url: `backend:${LIST_PATH}` }],
  });
  attach(backend, home, environment);
  const signIn: SignIn = {
    server: '',
    client: { client_id: '' },
    tokens: { access_token: issueToken(backend, server.owner_id), token_type: 'Bearer' },
  };
  // The key ends in the name that the environment lists, so that row and connector belong
  // together.
  tables.connectors.set(`${environment.id}/${NAME}`, {
    environment_id: environment.id,
    status: 'ready',
    tools: keptListTools(),
    sealed: safe.seal(JSON.stringify(signIn)),
    signed_at: now(),
  });
}
