/** What is attached to a message: pictures as they are, everything else to be saved. */

import { ChevronLeft, ChevronRight, Download, FileText, X } from 'lucide-react';
import { type ComponentProps, type KeyboardEvent, useState } from 'react';
import type { MessageFile } from '#backend/records/message.ts';
import { ZoomImage } from '#storybook/src/components/app/message/zoom-image.tsx';
import {
  Attachment,
  AttachmentAction,
  AttachmentActions,
  AttachmentContent,
  AttachmentDescription,
  AttachmentMedia,
  AttachmentTitle,
} from '#storybook/src/components/ui/attachment.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { bytes } from '#storybook/src/lib/file-size.ts';
import { INLINE_TYPES } from '#storybook/src/lib/image-types.ts';
import { saveFile } from '#storybook/src/lib/save-file.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import { stepFor } from '#weftkit/core/foundation/focus/collection.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

/**
 * Limits for a picture within the message, in CSS pixels; the viewer doesn't use them.
 */
const MAX_WIDTH = 400;
const MAX_HEIGHT = 320;

/**
 * The key is left out because nothing here needs it. The url identifies a file instead, as React
 * key and in the viewer's state, so the files of one message need different urls.
 */
type File = Omit<MessageFile, 'key'>;
type FilesProps = { files: readonly File[]; inlineTypes?: readonly string[] };

/**
 * Draws the files in the order given, with one viewer for all pictures. Which picture it shows and
 * whether it is open are separate states, so that a closing dialog still has something to show.
 */
export function Files({ files, inlineTypes = INLINE_TYPES }: FilesProps) {
  // By its address: each change of the message brings other records of its files.
  const [shown, setShown] = useState<string>();
  // Turns false as soon as closing starts, while the url stays until the transition has ended.
  // Clearing both at once would unmount the viewer in the middle of its fade.
  const [open, setOpen] = useState(false);
  // Filtering keeps the same objects, which is why the identity check with includes works below.
  const pictures = files.filter(({ type }) => inlineTypes.includes(type));
  // This is -1 when nothing is shown and also when the shown picture has left the message; the
  // viewer isn't rendered in either case.
  const at = pictures.findIndex(({ url }) => url === shown);
  return (
    <div className="grid grid-cols-1 justify-items-start gap-1.5">
      {files.map((file) =>
        pictures.includes(file) ? (
          <SentPicture
            key={file.url}
            file={file}
            open={open && file.url === shown}
            onOpen={() => {
              setShown(file.url);
              setOpen(true);
            }}
          />
        ) : (
          <FileRow key={file.url} file={file} />
        ),
      )}
      {at >= 0 && (
        <Viewer
          open={open}
          onOpenChange={setOpen}
          // Until then it fades.
          onOpenChangeComplete={(isOpen) => isOpen || setShown(undefined)}
          at={at}
          pictures={pictures}
          onShow={({ url }) => setShown(url)}
        />
      )}
    </div>
  );
}

type SentPictureProps = { file: File; open: boolean; onOpen: () => void };

function SentPicture({ file, open, onOpen }: SentPictureProps) {
  const { name, url, width, height } = file;
  // Nothing sets this back, so a picture that failed once stays a download row until the component
  // is mounted anew, as it is for another url.
  const [isBroken, setIsBroken] = useState(false);
  // A missing size and a size of zero both fail here, so the division below never meets a zero
  // height. The class names then limit the picture instead.
  const known = width && height;
  // The smallest of three widths: its own, the widest allowed, and the one at which the height
  // reaches its limit. 1600 × 1200 gives min(1600, 400, 426.7) = 400, so 300 high; 600 × 1200
  // gives 160, so 320 high; 100 × 50 stays at 100, as nothing is enlarged.
  const shown = known && Math.min(width, MAX_WIDTH, (MAX_HEIGHT * width) / height);
  if (isBroken) return <FileRow file={file} />;
  return (
    <button
      type="button"
      aria-label={`Open ${name}`}
      aria-haspopup="dialog"
      aria-expanded={open}
      onClick={onOpen}
      // Its place is there before the picture is.
      style={known ? { width: shown, aspectRatio: `${width} / ${height}` } : undefined}
      className="max-w-full cursor-zoom-in overflow-hidden rounded-lg bg-muted ring-1 ring-border"
    >
      <Picture
        src={url}
        alt={name}
        width={width}
        height={height}
        loading="lazy"
        onError={() => setIsBroken(true)}
        className={known ? 'size-full object-cover' : 'max-h-80 max-w-full'}
      />
    </button>
  );
}

function FileRow({ file }: { file: File }) {
  const { name, url, size } = file;
  const save = async () => {
    try {
      // The await keeps a rejected save within this try; without it the toast would never show.
      await saveFile(url, name);
    } catch {
      toast.error(`Couldn't save ${name}. Check your connection, then try again.`);
    }
  };
  return (
    <Attachment className="w-80">
      <AttachmentMedia>
        <FileText />
      </AttachmentMedia>
      <AttachmentContent>
        <AttachmentTitle title={name}>{name}</AttachmentTitle>
        <AttachmentDescription>{bytes(size)}</AttachmentDescription>
      </AttachmentContent>
      <AttachmentActions>
        <AttachmentAction aria-label={`Download ${name}`} title="Download" onClick={save}>
          <Download />
        </AttachmentAction>
      </AttachmentActions>
    </Attachment>
  );
}

/**
 * These props go straight on to the dialog: the parent owns the open state, and the viewer keeps
 * none.
 */
type ViewerProps = Pick<
  ComponentProps<typeof Dialog>,
  'open' | 'onOpenChange' | 'onOpenChangeComplete'
> & {
  /** Which of the pictures it shows. */
  at: number;
  pictures: readonly File[];
  /**
   * Gets the file rather than its index, because the parent remembers the url and works out the
   * index again.
   */
  onShow: (file: File) => void;
};

function Viewer({ at, pictures, onShow, ...dialog }: ViewerProps) {
  const picture = pictures[at];
  const many = pictures.length > 1;
  const step = (by: number) => {
    // Adding the length first keeps the remainder from going negative. With three pictures, back
    // from 0 is (0 - 1 + 3) % 3 = 2, and on from 2 is (2 + 1 + 3) % 3 = 0. A single picture leads
    // to itself.
    const next = pictures[(at + by + pictures.length) % pictures.length];
    if (next) onShow(next);
  };
  const onKeyDown = ({ key, currentTarget }: KeyboardEvent<HTMLElement>) => {
    const by = stepFor(key, 'horizontal', isRTL(currentTarget));
    // Any result that isn't a number leaves the picture as it is.
    if (typeof by === 'number') step(by);
  };
  if (!picture) return null;
  return (
    <Dialog {...dialog}>
      <DialogContent
        // The picture may be from where no bot reads, and tells it nothing elsewhere.
        data-agent-hidden=""
        showCloseButton={false}
        onKeyDown={onKeyDown}
        // The way out lies beside even the smallest picture.
        className="min-h-14 w-fit min-w-48 max-w-[95vw] overflow-hidden p-2"
      >
        <DialogTitle className="sr-only">{picture.name}</DialogTitle>
        <ZoomImage src={picture.url} alt={picture.name} />
        {many && (
          <div className="flex items-center justify-center gap-2 pt-2 text-muted-foreground text-note tabular-nums">
            <Button
              variant="ghost"
              size="icon-sm"
              aria-label="Previous image"
              onClick={() => step(-1)}
            >
              <ChevronLeft className="rtl:rotate-180" />
            </Button>
            {at + 1} of {pictures.length}
            <Button variant="ghost" size="icon-sm" aria-label="Next image" onClick={() => step(1)}>
              <ChevronRight className="rtl:rotate-180" />
            </Button>
          </div>
        )}
        {/* It lies on the picture, whatever that shows. */}
        <DialogClose
          aria-label="Close"
          render={<Button variant="secondary" size="icon-sm" />}
          className="absolute end-3.5 top-3.5 shadow-float"
        >
          <X />
        </DialogClose>
      </DialogContent>
    </Dialog>
  );
}
