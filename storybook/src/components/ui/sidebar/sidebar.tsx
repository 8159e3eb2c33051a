/** The column beside the paper. It lies on the window's own ground, without a box. */
import { PanelLeft } from 'lucide-react';
import { motion } from 'motion/react';
import { type ComponentProps, createContext, type JSX, useContext, useId } from 'react';
import { Button, type ButtonProps } from '#storybook/src/components/ui/button.tsx';
import { BACKDROP } from '#storybook/src/components/ui/popup-look.ts';
import { useSidebar } from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { glide } from '#storybook/src/lib/motion.ts';
import { styledElement } from '#storybook/src/lib/styled.tsx';
import { Dialog, DialogBackdrop, DialogContent } from '#weftkit/bindings/dialog.tsx';
import type { RenderProp } from '#weftkit/bindings/handle.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';

/** Tells the slips of one sidebar from those of another. */
const SlipContext = createContext('sidebar');

/** Whoever lets people widen it gives `--sidebar-width`. */
const COLUMN = 'flex min-h-0 w-(--sidebar-width,--spacing(60.5)) flex-col bg-sidebar';

type SidebarProps = ComponentProps<'div'> & {
  /** "none" stays where it is, also in a narrow window. */
  readonly collapsible?: 'offcanvas' | 'none';
};

/**
 * Builds the column once and then decides where it goes: in place, or in a dialog if the window is
 * narrow and the column may fold. Two states stay apart: `open` folds the column in a wide window,
 * `openMobile` shows the dialog.
 */
export function Sidebar({ collapsible = 'offcanvas', className, ...props }: SidebarProps) {
  const { open, isMobile, openMobile, setOpenMobile } = useSidebar();
  const folds = collapsible !== 'none';
  // A column that doesn't fold counts as shown, whatever the provider says.
  const shown = open || !folds;
  // Folding pulls the column out by a negative margin as wide as itself, so its neighbour takes
  // the room while the rows stay mounted. `inert` keeps focus and screen readers out meanwhile.
  // Both are left off in a narrow window: a column folded earlier would otherwise be dead and out
  // of sight inside the dialog. The fresh id gives each sidebar a slip of its own.
  const column = (
    <SlipContext value={useId()}>
      <div
        data-slot="sidebar"
        data-state={shown ? 'expanded' : 'collapsed'}
        inert={!shown && !isMobile}
        {...props}
        className={cn(
          COLUMN,
          'h-full shrink-0',
          isMobile
            ? 'w-full'
            : 'transition-[margin,opacity] duration-move motion-reduce:transition-opacity',
          !shown && !isMobile && 'ms-[calc(-1*var(--sidebar-width,--spacing(60.5)))] opacity-0',
          className,
        )}
      />
    </SlipContext>
  );
  // Must come after the hooks above, `useId` included, as their order may not change between
  // renders. Crossing the width swaps the whole tree, so the rows are mounted anew and lose local
  // state.
  if (!isMobile || !folds) return column;
  return (
    <Dialog open={openMobile} onOpenChange={setOpenMobile}>
      <DialogBackdrop className={BACKDROP} />
      <DialogContent
        aria-label="Navigation"
        className={cn(
          COLUMN,
          'fixed top-10 bottom-1 start-1 end-auto m-0 h-auto max-h-none max-w-[calc(100vw-3rem)] overflow-hidden rounded-xl text-foreground shadow-dialog outline-hidden transition-[translate,opacity] duration-move data-ending-style:opacity-0 data-starting-style:opacity-0 motion-safe:data-starting-style:-translate-x-4',
        )}
      >
        {column}
      </DialogContent>
    </Dialog>
  );
}

/**
 * What a press does is up to the provider: it flips the dialog in a narrow window and folds the
 * column in a wide one. In a wide window without `onOpenChange` it does nothing.
 */
export function SidebarTrigger({ onClick, ...props }: ButtonProps) {
  const { toggle } = useSidebar();
  return (
    <Button
      variant="ghost"
      size="icon"
      label="Toggle sidebar"
      {...props}
      onClick={(event, details) => {
        // The caller's handler is taken out of the props so that it adds to the toggle and doesn't
        // replace it. It runs first, and the toggle follows even if it prevented the default.
        onClick?.(event, details);
        toggle();
      }}
    >
      <PanelLeft className="rtl:rotate-180" />
    </Button>
  );
}

/** The rows of every list find each other by `data-sidebar`. */
const part = <Tag extends keyof JSX.IntrinsicElements>(tag: Tag, name: string, look: string) =>
  styledElement(tag, `sidebar-${name}`, look, { 'data-sidebar': name });

/**
 * Doesn't shrink, so in a low window SidebarContent gives way and scrolls while the footer stays
 * whole.
 */
export const SidebarFooter = part('div', 'footer', 'flex shrink-0 flex-col px-1');

/** Scrolls. What glides in it has to know. */
export const SidebarContent = ({ className, ...props }: ComponentProps<typeof motion.div>) => (
  <motion.div
    layoutScroll
    data-slot="sidebar-content"
    data-sidebar="content"
    {...props}
    className={cn(
      'fade-below flex min-h-0 flex-1 flex-col gap-3.5 overflow-y-auto overscroll-contain scroll-beside py-1 ps-1',
      className,
    )}
  />
);

/**
 * `relative` makes the group the frame in which SidebarGroupAction finds its corner.
 */
export const SidebarGroup = part('div', 'group', 'relative flex min-w-0 flex-col');

export const SidebarGroupLabel = part(
  'div',
  'group-label',
  'flex h-6.5 min-w-0 shrink-0 items-center gap-2 px-2 font-medium text-caption text-muted-foreground',
);

/**
 * `className` has to be a string here, since the cast converts nothing. It is joined after the
 * spread, otherwise the caller's classes would replace the placing.
 */
export const SidebarGroupAction = (props: ButtonProps) => (
  <Button
    variant="ghost"
    size="icon-xs"
    data-slot="sidebar-group-action"
    data-sidebar="group-action"
    {...props}
    className={cn('absolute end-0.75 top-0.25', props.className as string)}
  />
);

export const SidebarGroupContent = part('div', 'group-content', 'min-w-0');

export const SidebarMenu = part('ul', 'menu', 'flex min-w-0 flex-col');

/**
 * The named group lets parts inside react to the state of their own row, and `relative` gives the
 * badge its frame.
 */
export const SidebarMenuItem = part('li', 'menu-item', 'group/menu-item relative min-w-0');

type MenuButtonProps = ComponentProps<'button'> & {
  readonly isActive?: boolean;
  readonly render?: RenderProp<object>;
};

/** A row. The one that is open lies on a slip of paper, which glides from row to row. */
export function SidebarMenuButton({
  isActive = false,
  render,
  className,
  children,
  ...props
}: MenuButtonProps) {
  // The order matters. Props come after the defaults, so a caller may replace `type` or
  // `aria-current`; `className` and `children` come last, because they are combined with the row's
  // own. `data-active` is an empty string or absent, as the classes ask only whether it is there.
  // `isolate` keeps the slip's `-z-1` within the row, behind the text but not behind the sidebar.
  return renderElement(
    'button',
    {
      type: 'button',
      'data-slot': 'sidebar-menu-button',
      'data-sidebar': 'menu-button',
      'data-active': isActive ? '' : undefined,
      'aria-current': isActive ? 'page' : undefined,
      ...props,
      className: cn(
        'focus-visible:-outline-offset-2 relative isolate flex h-8 w-full min-w-0 items-center gap-2.75 rounded-md px-2 text-start text-muted-foreground transition-colors hover:bg-accent hover:text-foreground active:bg-accent-strong disabled:opacity-50 data-active:bg-transparent data-active:font-medium data-active:text-foreground [&>span]:truncate',
        className,
      ),
      children: (
        <>
          {isActive && <Slip />}
          {children}
        </>
      ),
    },
    render,
  );
}

/**
 * Only the active row draws one. When the choice goes from "boats" to "ropes", one slip leaves and
 * another with the same `layoutId` appears, and motion glides between the two boxes. It ignores
 * the pointer, so a row under a moving slip can still be pressed.
 */
function Slip() {
  // With reduced motion the slip still changes rows, but in no time.
  const still = useReducedMotion();
  return (
    <motion.span
      aria-hidden="true"
      layoutId={useContext(SlipContext)}
      transition={still ? { duration: 0 } : glide}
      className="pointer-events-none absolute inset-0 -z-1 rounded-md bg-slip shadow-slip"
    />
  );
}

/**
 * As high as a row, 8 units, so its text is centred beside the label. Presses go through it to the
 * button below.
 */
export const SidebarMenuBadge = part(
  'div',
  'menu-badge',
  'pointer-events-none absolute end-2 top-0 flex h-8 items-center text-caption text-muted-foreground tabular-nums',
);

type SkeletonProps = ComponentProps<'div'> & { readonly showIcon?: boolean };

/**
 * Takes height, gap and padding from SidebarMenuButton, so nothing jumps when real rows take its
 * place.
 */
export const SidebarMenuSkeleton = ({ showIcon = false, className, ...props }: SkeletonProps) => (
  <div
    data-slot="sidebar-menu-skeleton"
    data-sidebar="menu-skeleton"
    {...props}
    className={cn('flex h-8 items-center gap-2.75 px-2', className)}
  >
    {showIcon && <Skeleton className="size-4 shrink-0" />}
    <Skeleton className="h-3 w-3/5" />
  </div>
);
