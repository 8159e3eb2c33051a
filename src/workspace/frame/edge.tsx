/*
 * Binds a resize handle to one entry of PANELS: its limits and default are spread in, the width
 * comes from usePanelWidth, and each change goes to setPanelWidth, where done decides between a
 * preview and a save.
 */
import {
  PANELS,
  type PanelId,
  setPanelWidth,
  usePanelWidth,
} from '#src/workspace/frame/panel-widths.ts';
import { PanelResizeHandle } from '#storybook/src/components/app/panel-resize-handle.tsx';

type EdgeProps = {
  of: PanelId;
  side: 'left' | 'right';
  label: string;
  onCollapse?: () => void;
  className?: string;
};

/** The side of a column by which it is widened. */
export function Edge({ of, side, label, onCollapse, className }: EdgeProps) {
  return (
    <PanelResizeHandle
      {...PANELS[of]}
      edge={side}
      label={label}
      width={usePanelWidth(of)}
      onResize={(width, done) => setPanelWidth(of, width, done)}
      onCollapse={onCollapse}
      className={className}
    />
  );
}
