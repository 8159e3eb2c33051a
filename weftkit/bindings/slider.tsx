import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import {
  controlRender,
  useFieldControl,
  useFieldControlId,
} from '#weftkit/bindings/field-context.tsx';
import { followedBy } from '#weftkit/bindings/followed-by.tsx';
import { useNearest } from '#weftkit/bindings/scope.tsx';
import { slider } from '#weftkit/core/components/slider/slider.ts';
import {
  isRange,
  type SliderChange,
  type SliderCommit,
  type SliderNumbers,
} from '#weftkit/core/components/slider/slider-state.ts';

const Parts = createParts(slider, {
  root: 'div',
  control: 'div',
  track: 'div',
  indicator: 'div',
  thumb: 'div',
  value: 'output',
});

type Given = RootProps<typeof slider.options, typeof slider.slots, 'div'>;
/** A slider of one number tells numbers, one of a list tells lists. */
type Told<Numbers> = Numbers extends number ? number : readonly number[];

export type SliderProps<Numbers extends SliderNumbers = number> = Omit<
  Given,
  'value' | 'defaultValue' | 'onValueChange' | 'onValueCommit' | 'thumbInputId'
> & {
  readonly value?: Numbers | undefined;
  readonly defaultValue?: Numbers | undefined;
  readonly onValueChange?: (value: Told<Numbers>, details: SliderChange) => void;
  readonly onValueCommit?: (value: Told<Numbers>, details: SliderCommit) => void;
};

export type SliderThumbProps = PartProps<typeof slider.slots, 'thumb', 'div'>;
export type SliderValueProps = PartProps<typeof slider.slots, 'value', 'output'>;

export function Slider<Numbers extends SliderNumbers = number>({
  disabled,
  name,
  children,
  render,
  ...props
}: SliderProps<Numbers>) {
  const field = useFieldControl({ name, disabled });
  // The thumb of a slider with only one is the field's control itself.
  const group = isRange(props.value ?? props.defaultValue) ? field : undefined;
  return (
    <Parts.Root
      {...props}
      disabled={field.disabled}
      name={field.name}
      thumbInputId={useFieldControlId()}
      render={controlRender(group, 'div', render)}
    >
      {children}
    </Parts.Root>
  );
}

export function SliderThumb({ children, ...props }: SliderThumbProps) {
  if (!useNearest(slider)) throw new Error('SliderThumb must be used inside <Slider>.');
  // Never a lone text: for a new one, React clears the whole thumb, and the kit's input stands in it.
  return <Parts.Thumb {...props}>{followedBy(children, null)}</Parts.Thumb>;
}

/** Shows the value as text, unless it has something else to show. */
export function SliderValue({ children = ({ text }) => text, ...props }: SliderValueProps) {
  return <Parts.Value {...props}>{children}</Parts.Value>;
}

export const { Control: SliderControl, Track: SliderTrack, Indicator: SliderIndicator } = Parts;
