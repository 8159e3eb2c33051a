import type { BotDownload } from '#backend/records/bot.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { backendUrl } from '#src/lib/backend/link.ts';
import { saveFile } from '#storybook/src/lib/save-file.ts';

/** Puts a copy from a bot's computer onto this one. Tells the person where that fails. */
export const saveDownload = (asked: Promise<BotDownload>) =>
  succeeds(
    asked.then(({ key, name }) =>
      saveFile(
        backendUrl(`/api/uploads/${encodeURIComponent(key)}/${encodeURIComponent(name)}`),
        name,
      ),
    ),
  );
