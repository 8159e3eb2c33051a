import { type ComponentProps, useEffect, useEffectEvent, useState } from 'react';
import { isHeavy } from '#common/picture-size.ts';
import { shrinkPicture } from '#storybook/src/lib/small-pictures/shrink-picture.ts';

type SmallPictureProps = Omit<ComponentProps<'img'>, 'src' | 'onError'> & {
  src: string;
  /** The picture's own size, in pixels. */
  width: number;
  height: number;
  /** How wide it shows. */
  shown: number;
  /** It can't be drawn. */
  onError: () => void;
};

/** A picture that takes little room on screen. A heavy one would hold up the page, and is made smaller first. */
export function SmallPicture({ src, shown, onError, ...props }: SmallPictureProps) {
  const { width, height } = props;
  const small = useShrunk(isHeavy({ width, height }) ? src : undefined, shown, onError);
  const drawn = isHeavy({ width, height }) ? small : src;
  // biome-ignore lint/a11y/useAltText: it comes with the others
  return <img {...props} src={drawn} loading="lazy" onError={onError} />;
}

function useShrunk(src: string | undefined, shown: number, onError: () => void) {
  const [small, setSmall] = useState<string>();
  const fail = useEffectEvent(onError);
  useEffect(() => {
    if (src === undefined) return;
    const end = new AbortController();
    const { signal } = end;
    let address: string | undefined;
    async function make(from: string) {
      const picture = await (await fetch(from, { signal })).blob();
      const made = await shrinkPicture(picture, Math.ceil(shown * devicePixelRatio), signal);
      if (signal.aborted) return;
      if (!made) return fail();
      address = URL.createObjectURL(made);
      setSmall(address);
    }
    make(src).catch(() => signal.aborted || fail());
    return () => {
      end.abort();
      if (address) URL.revokeObjectURL(address);
    };
  }, [src, shown]);
  return small;
}
