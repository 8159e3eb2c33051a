/*
 * Shows one of a bot's apps in a live frame, under a bar with its name or a picker, its address
 * and a link that opens it in a new tab. The choice lives with the parent: onPreview reports a
 * pick, and the pane switches once that address comes back as preview.
 */
import { AppWindow, ExternalLink } from 'lucide-react';
import type { BotPreview } from '#backend/records/bot.ts';
import { AppFrame } from '#storybook/src/components/app/bot-computer/app-frame.tsx';
import { Nothing } from '#storybook/src/components/app/bot-computer/panes.tsx';
import { buttonVariants } from '#storybook/src/components/ui/button.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { isWebAddress } from '#storybook/src/lib/web-address.ts';

type AppPaneProps = {
  readonly previews: readonly BotPreview[];
  /** The address of the one that was chosen. */
  readonly preview: string | undefined;
  readonly onPreview: (url: string) => void;
};

/** The app that a bot serves, in use. */
export function AppPane({ previews, preview, onPreview }: AppPaneProps) {
  // The address becomes both a frame's source and a link, so entries that isWebAddress turns down
  // are dropped before anything is chosen or counted.
  const apps = previews.filter(({ url }) => isWebAddress(url));
  // Without a matching choice the last entry shows: of A, B and C that is C. The same happens when
  // the chosen app leaves the list.
  const app = apps.find(({ url }) => url === preview) ?? apps.at(-1);
  if (!app) {
    return (
      <Nothing
        icon={<AppWindow />}
        title="No app yet"
        text="When it serves an app, you can use it here."
      />
    );
  }
  // The address is also the key of AppFrame, so a change of app mounts a new frame, which must be
  // pressed again before it gets keys.
  const { url } = app;
  // An empty title counts as none too. The picker falls back to the address instead, so that
  // untitled apps can be told apart.
  const title = app.title || 'App';
  return (
    <div className="flex h-full flex-col">
      <div className="flex h-11 shrink-0 items-center gap-3 border-b ps-4 pe-3 text-note">
        {apps.length > 1 ? (
          <Select value={url} onValueChange={onPreview}>
            <SelectTrigger size="sm" aria-label="App" className="w-44">
              <SelectValue />
            </SelectTrigger>
            <SelectContent>
              {apps.map((each) => (
                <SelectItem key={each.url} value={each.url}>
                  {each.title || each.url}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
        ) : (
          <b dir="auto" className="max-w-1/2 truncate font-medium">
            {title}
          </b>
        )}
        <span
          dir="ltr"
          title={url}
          className="min-w-0 flex-1 truncate font-mono text-caption text-muted-foreground"
        >
          {url}
        </span>
        <a
          href={url}
          target="_blank"
          rel="noreferrer"
          aria-label="Open in browser"
          title="Open in browser"
          className={buttonVariants({ variant: 'ghost', size: 'icon-sm' })}
        >
          <ExternalLink />
        </a>
      </div>
      <div className="relative min-h-0 flex-1">
        <AppFrame key={url} url={url} title={title} className="size-full" />
      </div>
    </div>
  );
}
