/*
 * Draws a slider from the kit's parts, with one thumb for each number in its value. The root takes
 * the caller's props, which also decide how many thumbs stand in the track; the label alone is
 * held back from the root and given to the thumbs.
 */
import { withClasses } from '#storybook/src/lib/styled.tsx';
import {
  Slider as KitSlider,
  SliderControl,
  SliderIndicator,
  type SliderProps,
  SliderThumb,
  SliderTrack,
} from '#weftkit/bindings/slider.tsx';
import type { SliderNumbers } from '#weftkit/core/components/slider/slider-state.ts';

/**
 * Children are left out because the component fills the slider itself.
 */
type Props<Numbers extends SliderNumbers> = Omit<SliderProps<Numbers>, 'children'>;

/** One thumb for each value. They carry the name, so that it is heard where the focus is. */
export function Slider<Numbers extends SliderNumbers = readonly number[]>({
  'aria-label': label,
  className,
  ...props
}: Props<Numbers>) {
  // A controlled value goes before the starting one.
  const given = props.value ?? props.defaultValue;
  // [20, 80] makes two thumbs and 50 makes one. With neither prop there is still one, while an
  // empty array leaves the track without a thumb.
  const thumbs = Array.isArray(given) ? given.length : 1;
  return (
    <KitSlider
      {...props}
      className={withClasses('w-full min-w-0 data-disabled:opacity-50', className)}
    >
      <SliderControl className="relative flex h-5 touch-none select-none items-center data-[orientation=vertical]:h-full data-[orientation=vertical]:min-h-40 data-[orientation=vertical]:w-5 data-[orientation=vertical]:flex-col">
        <SliderTrack className="relative h-1 w-full grow rounded-full bg-input data-[orientation=vertical]:h-full data-[orientation=vertical]:w-1">
          <SliderIndicator className="rounded-full bg-primary data-[orientation=horizontal]:h-full data-[orientation=vertical]:w-full" />
          {Array.from({ length: thumbs }, (_, index) => (
            <SliderThumb
              // biome-ignore lint/suspicious/noArrayIndexKey: a thumb is its place
              key={index}
              index={index}
              aria-label={label}
              className="size-4.5 rounded-full bg-knob shadow-knob ring-1 ring-knob-edge has-focus-visible:outline-2 has-focus-visible:outline-ring has-focus-visible:outline-offset-2"
            />
          ))}
        </SliderTrack>
      </SliderControl>
    </KitSlider>
  );
}
