/** What the pieces of a menu know of each other, and of the other menus of its tree. */
import type { ButtonElement } from '#weftkit/core/components/button/button-element.ts';
import type { MenuData } from '#weftkit/core/components/menu/menu-data.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import type { Anchor } from '#weftkit/core/foundation/platform/anchor.ts';
import type { SafeArea } from '#weftkit/core/foundation/popups/opening/safe-area.ts';
import type { ModalSetting } from '#weftkit/core/foundation/popups/popup/behavior.ts';
import { pointerModalAttribute } from '#weftkit/core/foundation/popups/popup/modal-attribute.ts';
import type { PopupApi, PopupInternals } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { dismissOptions, openOptions } from '#weftkit/core/foundation/popups/popup/popup-state.ts';
import type {
  CloseRequest,
  Opener,
  OpenRequest,
  PopupCloseResult,
  PopupState,
  Presentation,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';

type EventDetails = { readonly event?: Event | undefined };
type CheckedDetails = ChangeDetails & { readonly value: string };
type ValueDetails = ChangeDetails & { readonly group: string };

export const menuOptions = {
  ...openOptions,
  ...dismissOptions,
  /** Hears of every item of the tree that was chosen and has a value. */
  onAction: typed<(value: string, details: EventDetails) => unknown>('action'),
  pendingAnnouncement: 'string',
  onCheckedChange: typed<(checked: boolean, details: CheckedDetails) => void>('callback'),
  onValueChange: typed<(value: string, details: ValueDetails) => void>('callback'),
  items: typed<MenuData>('value'),
  /** False: the shortcuts of `items` are only shown. */
  itemShortcuts: 'boolean',
  loop: 'boolean',
  /** How long the pointer rests on a submenu's trigger before the submenu opens. */
  delay: 'number',
  presentation: 'string',
  modal: pointerModalAttribute,
  parent: typed<MenuApi>('value'),
} as const;

export type MenuOptions = OptionValues<typeof menuOptions>;

export type MenuState = PopupState & {
  /** It opens from an item of another menu. */
  submenu: boolean;
  /** The key of the item that the person is on. */
  highlighted: string | null;
  /** Checkbox items by value, and the choices of radio groups by "radio:" and their name. */
  values: Readonly<Record<string, boolean | string>>;
  /** The id of the submenu that is open. */
  openChild: string | null;
  apple: boolean;
  /** The keys of the groups that have a label. */
  groupLabels: readonly string[];
  triggers: readonly string[];
  /** What the triggers are, where they aren't buttons. */
  triggerElements: Readonly<Record<string, ButtonElement>>;
  shortcutItems: MenuData | undefined;
  /** The keys of the items whose actions are running. */
  pending: readonly string[];
  /** What went wrong with the last action that failed. */
  error: { readonly key: string; readonly reason: unknown } | null;
};

/** What a menu knows of an item. */
export type MenuEntry = {
  readonly key: string;
  readonly el: HTMLElement;
  /** What typing is compared with. */
  label(): string;
  disabled(): boolean;
  activate(event: Event): void;
} & (
  | { readonly kind: 'item' | 'checkbox' | 'radio' }
  | {
      readonly kind: 'submenu';
      openSubmenu(focus: ItemFocus, reason: string, event: Event): void;
    }
);

/** What takes the focus in a menu that opens: an item, the menu itself, or nothing. */
type ItemFocus = 'first' | 'last' | 'popup' | 'none';

export type CheckboxProps = {
  readonly value: string;
  readonly disabled?: boolean;
  readonly checked?: boolean;
  readonly defaultChecked?: boolean;
  readonly closeOnSelect?: boolean;
  readonly onCheckedChange?: (checked: boolean, details: ChangeDetails) => void;
};

export interface MenuApi extends PopupApi {
  show(request: OpenRequest): Promise<PopupCloseResult>;
  hide(request?: CloseRequest): boolean;
  focusTrigger(): void;
  triggerElement(): HTMLElement | undefined;
  /** The menu whose item opens this one. */
  parentMenu(): MenuApi | undefined;
  /** The menu at the top of the tree. */
  root(): MenuApi;
  /** The content while it's shown. */
  popupElement(): HTMLElement | undefined;
  itemProps(slot: string, key: string): Record<string, unknown> | undefined;
  /** Goes back to the item that opens this submenu. */
  focusTriggerItem(): void;
  /** Whether a node lies in this menu or in one of its submenus. */
  treeContains(target: Node): boolean;
  isMounted(): boolean;
  presentation(): Presentation;
  modalSetting(): ModalSetting;
  /** Where the content stands, given its own `anchor` prop. */
  anchor(content: HTMLElement, setting: Anchor | string | undefined): Anchor | undefined;

  checkboxValue(item: CheckboxProps): boolean;
  radioValue(group: string): string | null;
  /** Tells whether it changed. */
  setCheckbox(item: CheckboxProps, event?: Event, reason?: string): boolean;
  setRadio(group: string, value: string, event?: Event, reason?: string): boolean;

  /** Runs the owner's `onAction` and closes the whole tree. */
  action(value: string | undefined, event?: Event): void;
  runAction(value: string, event?: Event): unknown;
  /** Shows an item as pending. `done` runs only if the menu hasn't closed meanwhile. */
  wait(key: string, work: PromiseLike<unknown>, done?: () => void): void;
  isPending(key: string): boolean;
  clearError(key: string): void;

  /** For the menu's own parts. */
  readonly internal: MenuInternals;
}

/** What the ways of using a menu stand on. */
export interface MenuBase extends PopupInternals {
  readonly store: PrimitiveStore<MenuState>;
  options(): MenuOptions;
  /** Adds an item. Gives its removal. */
  register(entry: MenuEntry): () => void;
  /** The items in the order of the document. */
  entries(): readonly MenuEntry[];
  entryAt(key: string | null): MenuEntry | undefined;
  entryOf(element: Element | null | undefined): MenuEntry | undefined;
  /** As `entryOf`, in the submenus as well. */
  findEntry(element: Element): MenuEntry | undefined;
  readonly submenus: Submenus;
  /** Makes an item the current one; null makes none. */
  highlight(
    key: string | null,
    how?: { readonly focus?: boolean; readonly scroll?: boolean; readonly event?: Event },
  ): void;
  /** What the next opening focuses: see `ItemFocus`. */
  wantFocus(focus: string): void;
  /** Focuses the item that was asked for, or gives the element to focus. */
  runPendingFocus(): HTMLElement | undefined;
  /** Closes the menu as Escape does: a submenu goes back to the item that opened it. */
  leave(event: KeyboardEvent): void;
}

interface MenuInternals extends MenuBase {
  onKeyDown(event: KeyboardEvent, content: HTMLElement): void;

  readonly safeArea: SafeArea;
  hoverItem(element: HTMLElement, event: PointerEvent): void;
  cancelHoverOpen(): void;

  /** A mouse or pen went down on a trigger: it may be released on an item. */
  pointerPress(trigger: HTMLElement, event: PointerEvent, key: string, payload: unknown): void;
  /** Whether a click only ends a press that was dealt with. */
  consumePressClick(click: MouseEvent): boolean;
  contextOpen(anchor: Anchor, request: ContextRequest): void;
}

export type ContextRequest = {
  readonly event: Event;
  readonly by: Opener;
  readonly key: string;
  readonly payload: unknown;
};

/** The submenus of a menu, of which one may be open. */
export interface Submenus {
  /** Adds a submenu. Gives its removal. */
  join(submenu: MenuApi): () => void;
  /** A submenu opened or closed. */
  note(id: string, open: boolean): void;
  open(): MenuApi | undefined;
  /** Closes them, but for one. False when one of them refuses. */
  close(reason: string, event?: Event, except?: string): boolean;
  list(): readonly MenuApi[];
}
