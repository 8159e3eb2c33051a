/*
 * Shows a photo in a cropper with a round frame and turns the framed part into a PNG file. The
 * cropper reports each frame into crop; save takes that and the image element, has cropToFile make
 * the file and hands it to onCrop. If the file arrives the dialog closes, otherwise it stays open
 * with the frame as it was. Closing has two stages: open turns false first, and onClose is called
 * once the dialog has finished closing.
 */
import { FlipVertical2, ImageOff, RotateCw } from 'lucide-react';
import { useRef, useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { toast } from '#storybook/src/lib/toast.ts';
import {
  ImageCropper,
  ImageCropperFlip,
  ImageCropperImage,
  ImageCropperRotate,
  ImageCropperSelection,
  ImageCropperViewport,
  ImageCropperZoom,
} from '#weftkit/bindings/image-cropper.tsx';
import type { Crop } from '#weftkit/core/foundation/image/crop.ts';
import { cropToFile } from '#weftkit/core/foundation/image/crop-output.ts';

type AvatarCropDialogProps = {
  /** Where the photo is read from. */
  readonly src: string;
  /** The file's name, without its ending. */
  readonly name: string;
  /** Tells whether the file has arrived where it goes: until then the photo stays framed. */
  readonly onCrop: (file: File) => Promise<boolean>;
  /** Why it didn't arrive. */
  readonly error?: string;
  /**
   * Called after the dialog has closed, both when the file arrived and when the person canceled,
   * so it doesn't tell which of the two happened.
   */
  readonly onClose: () => void;
};

// As other sliders look, whose parts this native one doesn't have.
const ZOOM =
  'me-2 h-1 min-w-0 flex-1 appearance-none rounded-full bg-input disabled:opacity-50 focus-visible:outline-2 focus-visible:outline-ring focus-visible:outline-offset-8 [&::-webkit-slider-thumb]:size-4.5 [&::-webkit-slider-thumb]:appearance-none [&::-webkit-slider-thumb]:rounded-full [&::-webkit-slider-thumb]:border [&::-webkit-slider-thumb]:border-knob-edge [&::-webkit-slider-thumb]:bg-knob [&::-webkit-slider-thumb]:shadow-knob';

/** Frames a photo into the square that an avatar is cut from. */
export function AvatarCropDialog({
  src,
  name,
  onCrop,
  error: refusal,
  onClose,
}: AvatarCropDialogProps) {
  // Mounting the component opens the dialog. It is only ever set to false after that, so framing
  // another photo takes a new mount.
  const [open, setOpen] = useState(true);
  // Undefined until the cropper first reports a frame, and "Use photo" is disabled until then.
  const [crop, setCrop] = useState<Crop>();
  const photo = useRef<HTMLImageElement>(null);
  // A ref and not state, because save reads it after an await: its closure would still hold the
  // state of the render it began in, while the ref shows a cancel made in the meantime.
  const canceled = useRef(false);
  // Spans the wait for onCrop but not the cutting before it, so Cancel still works while the file
  // is being made.
  const [sending, setSending] = useState(false);
  // The error text shows only when this is true and the parent gives a reason. It is set after
  // each attempt, so an earlier refusal stays in view while a retry is on its way.
  const [refused, setRefused] = useState(false);

  async function save() {
    // The button is disabled without a crop and while sending too. The check here also narrows
    // both values for cropToFile.
    if (!photo.current || !crop || sending) return;
    let file: File;
    try {
      file = await cropToFile(photo.current, crop, { name: `${name}.png` });
    } catch {
      // The dialog stays open, and since sending isn't set yet there is nothing to undo.
      toast.error("Couldn't frame the photo. Try another one.");
      return;
    }
    // A large photo takes a moment.
    if (canceled.current) return;
    // Comes after the check for a cancel, so a canceled photo never reaches onCrop.
    setSending(true);
    // A refusal is expected as false and not as a rejection: the lines that end the sending run
    // only once this resolves.
    const arrived = await onCrop(file);
    setSending(false);
    setRefused(!arrived);
    if (arrived) setOpen(false);
  }

  return (
    <Dialog
      open={open}
      onOpenChange={closeUnless(sending, () => {
        // Set before closing, so that a save still waiting for cropToFile stops there.
        canceled.current = true;
        setOpen(false);
      })}
      onOpenChangeComplete={(isOpen) => {
        // This is called when opening completes as well, hence the check.
        if (!isOpen) onClose();
      }}
    >
      <DialogContent initialFocus="[data-use]">
        <DialogHeader>
          <DialogTitle>Frame your photo</DialogTitle>
          <DialogDescription>Drag to move it, and scroll or pinch to zoom.</DialogDescription>
        </DialogHeader>
        <ImageCropper
          src={src}
          mode="frame"
          shape="circle"
          aspectRatio={1}
          aria-label="Photo"
          onCropChange={setCrop}
          className="grid gap-3"
        >
          {({ error }) => (
            <>
              <ImageCropperViewport className="h-72 rounded-lg bg-cutting p-4">
                <ImageCropperImage ref={photo} alt="" />
                <ImageCropperSelection className="rounded-full shadow-[0_0_0_100vmax_color-mix(in_oklab,var(--cutting)_62%,transparent)] outline-2 outline-knob/80 focus-visible:outline-4 focus-visible:outline-knob" />
                {error && (
                  <p
                    role="alert"
                    className="flex h-full flex-col items-center justify-center gap-2 text-knob"
                  >
                    <ImageOff aria-hidden="true" />
                    This picture can't be shown. Try another one.
                  </p>
                )}
              </ImageCropperViewport>
              <div className="flex items-center gap-1">
                <ImageCropperZoom className={ZOOM} />
                <ImageCropperRotate render={<Button variant="ghost" size="sm" />}>
                  <RotateCw /> Turn
                </ImageCropperRotate>
                <ImageCropperFlip render={<Button variant="ghost" size="sm" />}>
                  <FlipVertical2 /> Mirror
                </ImageCropperFlip>
              </div>
            </>
          )}
        </ImageCropper>
        {refused && refusal && <FormError>{refusal}</FormError>}
        <DialogFooter>
          <DialogClose render={<Button variant="ghost" disabled={sending} />}>Cancel</DialogClose>
          <Button data-use="" disabled={!crop || sending} focusableWhenDisabled onClick={save}>
            {sending && <Spinner />}
            Use photo
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
