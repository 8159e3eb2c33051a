/*
 * Draws a link preview in one of two forms: a lone picture that is itself the link, or a card with
 * text and perhaps a picture. The link's address goes through urlTransform before it becomes an
 * href. Pictures of both forms go through Preview, which keeps them invisible until their real
 * size is known and isHeavy has turned them down as too heavy or let them through.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import type { LinkPreview } from '#backend/records/message.ts';
import { isHeavy } from '#common/picture-size.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { urlTransform } from '#storybook/src/lib/message-text/addresses.ts';

type LinkEmbedProps = {
  embed: LinkPreview;
  /** It came after its message was shown. */
  arrived?: boolean | undefined;
  /**
   * Without it there is no button. The button is hidden by opacity alone, so Tab still reaches it,
   * and keyboard focus makes it visible.
   */
  onRemove?: (() => void) | undefined;
};

/** What the backend found behind a link. */
export function LinkEmbed({ embed, arrived, onRemove }: LinkEmbedProps) {
  // In a card only the title links to the page. With large set, the picture spans both columns
  // below the text; otherwise it is a small square in the second column.
  const { site, title, description, color, image, large } = embed;
  // Whoever made the page behind it chose the address.
  const url = urlTransform(embed.url);
  // The site's name doesn't count as text: with a picture and only a site, the picture stands
  // alone, and a site with nothing else shows nothing. Empty strings count as missing.
  const bare = !title && !description;
  if (bare && !image) return null;

  return (
    <div
      className={cn(
        'group/embed relative w-fit max-w-full',
        arrived &&
          'motion-safe:starting:-translate-y-1 transition-[opacity,translate] starting:opacity-0 duration-200',
      )}
    >
      {bare && image ? (
        <a
          href={url}
          target="_blank"
          rel="noreferrer"
          aria-label={`Open image: ${embed.url}`}
          className="block overflow-hidden rounded-lg ring-1 ring-border"
        >
          <Preview src={image} className="max-h-80 max-w-[min(25rem,100%)] object-contain" />
        </a>
      ) : (
        <div
          style={{ borderInlineStartColor: color }}
          className="grid w-fit max-w-[min(27rem,100%)] grid-cols-[minmax(0,1fr)_auto] gap-x-4 rounded-md border-edge border-s-4 bg-muted px-3 py-2.5 text-note"
        >
          <div className="min-w-0">
            {site && (
              <p dir="auto" className="truncate text-caption text-muted-foreground">
                {site}
              </p>
            )}
            {title && (
              <a
                href={url}
                target="_blank"
                rel="noreferrer"
                dir="auto"
                className="wrap-anywhere line-clamp-2 font-medium text-body text-primary underline-offset-3 hover:underline"
              >
                {title}
              </a>
            )}
            {description && (
              <p dir="auto" className="wrap-anywhere line-clamp-4 text-pretty">
                {description}
              </p>
            )}
          </div>
          {image &&
            (large ? (
              <Preview
                src={image}
                // As wide before it has loaded as after.
                className="col-span-2 mt-2 aspect-[1.91] w-100 max-w-full rounded-sm object-cover"
              />
            ) : (
              <Preview src={image} className="size-20 rounded-sm object-cover" />
            ))}
        </div>
      )}
      {onRemove && (
        <Button
          variant="secondary"
          size="icon-xs"
          label="Remove all previews"
          onClick={onRemove}
          className="absolute end-1 top-1 opacity-0 focus-visible:opacity-100 group-hover/embed:opacity-100"
        >
          <X />
        </Button>
      )}
    </div>
  );
}

/**
 * A picture that may lie anywhere. Only once it has loaded does its size show, and one that would stop the page
 * is never drawn: it takes its place, and its link leads to it.
 */
function Preview({ src, className }: { src: string; className: string }) {
  // Starts false, so the picture is invisible from its first render and fades in only after look
  // has accepted its size.
  const [loaded, setLoaded] = useState(false);
  // Must run only once the picture has loaded, since the natural size is 0 before that. The ref
  // and onLoad may both call it for one picture, which does no harm: the same size gives the same
  // answer.
  const look = ({ naturalWidth, naturalHeight }: HTMLImageElement) =>
    setLoaded(!isHeavy({ width: naturalWidth, height: naturalHeight }));
  return (
    <Picture
      // One that is there already never loads again.
      ref={(picture) => {
        // This inline ref is a new function on each render, so React calls it again each time,
        // with null for the old one; hence the optional chaining. Setting the state to the value
        // it already has doesn't start a render loop.
        if (picture?.complete) look(picture);
      }}
      src={src}
      alt=""
      loading="lazy"
      onLoad={({ currentTarget }) => look(currentTarget)}
      className={cn('transition-opacity duration-300', !loaded && 'invisible opacity-0', className)}
    />
  );
}
