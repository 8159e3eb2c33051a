/*
 * Lets a bot serve a folder as an app and puts a preview of it into the reply being written. The
 * folder's index.html is read before the folder is served, and the address made from the app's id
 * goes both into the reply and back to the bot.
 */
import { z } from 'zod';
import { appUrl } from '#backend/local/apps/addresses.ts';
import { serveFolder } from '#backend/local/apps/apps.ts';
import { HOME, toPath } from '#backend/local/computer/paths.ts';
import { readCopied } from '#backend/local/github/copies.ts';
import { botTool } from '#backend/local/replies/tool.ts';

export const previewTool = {
  preview: botTool({
    text: 'Serves a folder as an app, which shows in your answer, and beside it for everybody here. It needs an "index.html". Pages, scripts and pictures have to lie in the folder: nothing from the web is loaded. What people enter is kept by localStorage, for each person alone. Changed files show without serving it again.',
    input: z.object({
      folder: z.string().default(HOME),
      title: z.string().trim().min(1).max(100),
    }),
    arg: ({ title }) => title,
    async run({ folder: named, title }, at) {
      const folder = toPath(named);
      const page = await readCopied(at, `${folder}/index.html`);
      const app = serveFolder(at, { folder, title }, page && true);
      const url = appUrl(at.backend, app.id);
      const parts = at.reply.read().parts;
      // Where the reply already has a preview with this address, that part stays as it is, with
      // its earlier title.
      const isShown = parts.some((part) => part.type === 'preview' && part.url === url);
      if (!isShown) at.reply.add({ type: 'preview', title, url });
      return `It is served at ${url}`;
    },
  }),
};
