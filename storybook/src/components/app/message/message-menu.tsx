/** Everything that can be done with a message, in the menu of its toolbar and at a right click. */
import { MoreHorizontal } from 'lucide-react';
import { type ComponentProps, Fragment, type ReactNode, useEffect, useRef, useState } from 'react';
import { ActionButton } from '#storybook/src/components/app/message/action-button.tsx';
import { markOpen } from '#storybook/src/components/app/message-list/open-popups.ts';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuTrigger,
} from '#storybook/src/components/ui/context-menu.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { MenuItem, MenuSeparator } from '#storybook/src/components/ui/menu-parts.tsx';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';

export type MessageMenuItem = {
  label: string;
  disabled?: boolean;
  destructive?: boolean;
  /** What a bot that chooses it has to ask first. */
  confirm?: string;
  /** Whoever holds Shift means it, and isn't asked again. */
  onSelect: (shiftHeld: boolean) => void;
};

/** Whether Shift was down at the last press or key in an element: a chosen item doesn't tell. */
function useShiftHeld() {
  const held = useRef(false);
  const note = ({ shiftKey }: { shiftKey: boolean }) => {
    held.current = shiftKey;
  };
  const watch = {
    onPointerDownCapture: note,
    onPointerUpCapture: note,
    onKeyDownCapture: note,
  };
  return [watch, () => held.current] as const;
}

type ItemsProps = { items: readonly MessageMenuItem[]; shiftHeld: () => boolean };

const Items = ({ items, shiftHeld }: ItemsProps) =>
  items.map(({ label, disabled, destructive, confirm, onSelect }, index) => (
    <Fragment key={label}>
      {destructive && index > 0 && !items[index - 1]?.destructive && <MenuSeparator />}
      <MenuItem
        disabled={disabled}
        variant={destructive ? 'destructive' : 'default'}
        {...(confirm && { 'data-agent-confirm': confirm })}
        onSelect={() => onSelect(shiftHeld())}
      >
        {label}
      </MenuItem>
    </Fragment>
  ));

type MoreMenuProps = {
  items: readonly MessageMenuItem[];
  open: boolean;
  onOpenChange: (open: boolean) => void;
};

export function MoreMenu({ items, open, onOpenChange }: MoreMenuProps) {
  const trigger = useRef<HTMLButtonElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const [watchShift, shiftHeld] = useShiftHeld();

  /** An item may have led the focus elsewhere, as into the box of an edit. */
  const focusAfter = () => {
    const now = activeElement();
    const elsewhere = now && now !== document.body && !content.current?.contains(now);
    return (elsewhere ? now : trigger.current) as HTMLElement | null;
  };
  return (
    <DropdownMenu open={open} onOpenChange={onOpenChange}>
      <DropdownMenuTrigger
        ref={trigger}
        render={<ActionButton icon={MoreHorizontal} label="More" />}
      />
      <DropdownMenuContent ref={content} align="end" finalFocus={focusAfter} {...watchShift}>
        <Items items={items} shiftHeld={shiftHeld} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

type MessageContextMenuProps = Omit<ComponentProps<'div'>, 'children'> & {
  /** What a press there offers; nothing leaves the press to the browser. */
  menuAt: (target: Element) => { label: string; items: readonly MessageMenuItem[] } | undefined;
  children?: ReactNode;
};

/** One menu for all messages of a conversation: hundreds of rows would each have to carry one. */
export function MessageContextMenu({ menuAt, children, ...props }: MessageContextMenuProps) {
  const [menu, setMenu] = useState<ReturnType<typeof menuAt>>();
  const pressed = useRef<Element>(null);
  const unmark = useRef<() => void>(undefined);
  const [controller] = useState(createPopupController);
  const [watchShift, shiftHeld] = useShiftHeld();
  const note = ({ target }: { target: EventTarget }) => {
    pressed.current = target as Element;
    setMenu(menuAt(pressed.current));
  };
  useEffect(() => {
    // Somebody else may have deleted the message.
    if (pressed.current && controller.isOpen() && !menuAt(pressed.current)) controller.close();
  });
  return (
    <ContextMenu
      controller={controller}
      onOpenChange={(open) => {
        unmark.current?.();
        unmark.current = open && pressed.current ? markOpen(pressed.current) : undefined;
      }}
    >
      <ContextMenuTrigger
        {...props}
        disabled={!menu}
        onPointerDownCapture={note}
        onKeyDownCapture={note}
      >
        {children}
      </ContextMenuTrigger>
      <ContextMenuContent aria-label={menu?.label} {...watchShift}>
        <Items items={menu?.items ?? []} shiftHeld={shiftHeld} />
      </ContextMenuContent>
    </ContextMenu>
  );
}
