/**
 * Changes of a crop in runs: a drag or a turn of the wheel makes many, and its end reports once more
 * where they led.
 */
import { sameCrop } from '#weftkit/core/components/image-cropper/image-cropper-geometry.ts';
import type {
  CropperOptions,
  CropperState,
} from '#weftkit/core/components/image-cropper/image-cropper-state.ts';
import type { Crop } from '#weftkit/core/foundation/image/crop.ts';
import { createChange, createCommit } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';

export type CropRun = ReturnType<typeof createCropRun>;

export function createCropRun(context: PrimitiveContext<CropperOptions, CropperState>) {
  const { store, options } = context;
  const change = createChange(context);
  const commit = createCommit(context);
  /** What an owner who holds the crop was asked for, until they answer. */
  let asked: Crop | undefined;
  let start: { readonly crop: Crop | null } | undefined;
  context.onOptions(() => {
    asked = undefined;
  });

  const current = () => asked ?? store.get().crop;

  return {
    current,
    /** Remembers where a run starts. */
    begin() {
      start ??= { crop: current() };
    },
    /** Begins a run that is reported even if it leads nowhere. */
    beginAnew() {
      start = { crop: null };
    },
    /** Tells whether the crop changed. */
    set(crop: Crop, details: GivenDetails) {
      const before = current();
      if (before && sameCrop(before, crop)) return false;
      const accepted = change('crop', crop, details);
      if (accepted && options().crop) asked = crop;
      return accepted;
    },
    end(details: GivenDetails) {
      const crop = current();
      const begun = start;
      start = undefined;
      if (!begun || !crop || (begun.crop && sameCrop(begun.crop, crop))) return;
      commit('crop', crop, details);
    },
  };
}
