/** What a popup is told, and what it tells. */
import type { InputSource } from '#weftkit/core/foundation/kernel/details.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import type {
  Anchor,
  PlacementOptions,
  Position,
} from '#weftkit/core/foundation/platform/anchor.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import type {
  ModalSetting,
  ModalTriple,
  PopupPreset,
  PopupPresetName,
} from '#weftkit/core/foundation/popups/popup/behavior.ts';

/** An element, its selector, or a function that finds it. */
export type Target = Element | string | (() => Element | null | undefined);

/** How a popup came to open; "initial" means that it was open from the start. */
export type Opener = 'initial' | 'imperative' | 'pointer' | 'touch' | 'keyboard' | 'hover';

/**
 * Whether the focus returns when a popup closes: "unless-moved" by then, or "later", when the press
 * that closed it is over.
 */
export type FocusReturn = boolean | 'unless-moved' | 'later';

export type Presentation = 'popover' | 'dialog' | 'sheet';

export type PopupState = {
  open: boolean;
  /** Whether the content is shown, which it still is while its exit runs. */
  mounted: boolean;
  /** The key of the trigger that it opened from, or would. */
  trigger: string | null;
  /** What that trigger, or whoever opened it, gave along. */
  payload: unknown;
  /** Whether there's a title; nothing until the parts are bound. */
  titled: boolean | null;
  described: boolean;
  modal: ModalSetting;
  presentation: Presentation;
};

/** Some popups have no title, or no payload. */
export type AnyPopupState = Pick<PopupState, 'open' | 'mounted'> & Partial<PopupState>;

/** The options of a component that its popup reads. */
export type PopupOptions = {
  readonly open?: boolean | undefined;
  readonly defaultOpen?: boolean | undefined;
  readonly onOpenChangeComplete?: ((open: boolean) => void) | undefined;
  readonly dismissible?: boolean | undefined;
  readonly onDismissAttempt?: ((attempt: DismissAttempt) => void) | undefined;
  readonly modal?: ModalSetting | undefined;
  readonly presentation?: string | undefined;
  readonly openOnHover?: boolean | undefined;
  readonly delay?: number | undefined;
  readonly closeDelay?: number | undefined;
  readonly disabled?: boolean | undefined;
};

/** Somebody tried to dismiss what doesn't let them. */
export type DismissAttempt = { readonly reason: string; readonly event?: Event | undefined };

/** Why a popup closed. */
export type PopupCloseResult = {
  readonly reason: string;
  readonly source: InputSource;
  readonly returnValue?: unknown;
};

export type OpenRequest = {
  readonly event?: Event | undefined;
  /** Aborting it closes the popup. */
  readonly signal?: AbortSignal | undefined;
  readonly reason?: string | undefined;
  readonly by?: Opener | undefined;
  readonly trigger?: string | undefined;
  readonly payload?: unknown;
  readonly anchor?: Anchor | undefined;
  /** Which item takes the focus, in popups that have items. */
  readonly focus?: string | undefined;
};

export type CloseRequest = {
  readonly reason?: string | undefined;
  readonly event?: Event | undefined;
  readonly returnValue?: unknown;
  readonly focus?: FocusReturn | undefined;
};

/** Moves an open popup to another trigger. */
export type TakeOver = Pick<OpenRequest, 'trigger' | 'payload' | 'anchor' | 'reason' | 'event'>;

/** How a content element is shown. */
export type PopupBinding = {
  /** What is shown above the page, where that isn't the element itself. */
  readonly host?: (() => HTMLElement) | undefined;
  /** Stays where it's rendered, instead of above the page. */
  readonly inline?: boolean | undefined;
  readonly backdrop?: (() => HTMLElement | undefined) | undefined;
  /** Popups without a placement stand where the page's styles put them. */
  readonly position?: (() => PlacementOptions) | undefined;
  readonly anchor?: (() => Anchor | undefined) | undefined;
  /** Calls its listener whenever the content was rendered with other props. */
  readonly rendered?: ((listener: () => void) => () => void) | undefined;
  readonly initialFocus?: (() => HTMLElement | undefined) | undefined;
  /** What it gives back runs when the popup isn't shown any more. */
  readonly onShow?: ((layer: Layer) => unknown) | undefined;
  readonly onClose?: (() => void) | undefined;
};

/** What a popup that may be shown as a bottom sheet tells the sheet in addition. */
export type SheetBinding = PopupBinding & {
  readonly snapPoints?: readonly (number | string)[] | undefined;
  readonly dismissible?: (() => boolean) | undefined;
  readonly onDismissAttempt?: ((event?: Event) => void) | undefined;
  readonly onSheet?: ((sheet: SheetHandle | undefined) => void) | undefined;
  /** A submenu's place in its menu's sheet: the menu's content, and the submenu's trigger. */
  readonly drillIn?:
    | (() => readonly [HTMLElement | undefined, HTMLElement | undefined])
    | undefined;
};

/** As much of a bottom sheet as popups use. */
export interface SheetHandle {
  /** Moves a little and comes back, as an answer to a dismissal that was refused. */
  nudge(): void;
}

/** What a component decides differently for its popup. */
export type PopupRules = {
  readonly trigger?: () => HTMLElement | undefined;
  /** What counts as inside, besides the content; without an event, as far as the focus goes. */
  readonly contains?: (target: Node, event?: Event) => boolean;
  readonly modal?: () => ModalTriple;
  readonly parent?: () => Layer | undefined;
  /** Elements that can be used while the rest of the page can't, and count as inside. */
  readonly persistent?: () => readonly Element[];
  readonly onEscape?: (event: KeyboardEvent) => void;
  readonly onShow?: (layer: Layer) => unknown;
  readonly onOpenChange?: (open: boolean, closed?: PopupCloseResult) => void;
  /** The enter or the exit is over. */
  readonly onOpenChangeComplete?: (open: boolean, closed?: PopupCloseResult) => void;
  /** What the details of every open add. */
  readonly details?: (request: OpenRequest) => object;
  readonly returnFocus?: FocusReturn;
  /** Decides on an open, and runs it. */
  readonly open?: (request: OpenRequest, open: (by?: Opener) => boolean) => boolean;
  /** An open while it's open. */
  readonly reopen?: (request: OpenRequest) => void;
  /** Decides on a close that may go on, and runs it. */
  readonly close?: (request: CloseRequest, close: () => boolean) => boolean;
  /** What the popup does when it's dismissed, instead of closing. */
  readonly dismiss?: (request: CloseRequest & { readonly reason: string }) => void;
  readonly presentation?: () => string | undefined;
  /** Refuses a close; only an "attempt" is reported. */
  readonly refusal?: (reason: string, event?: Event) => 'attempt' | 'silent' | undefined;
  readonly refused?: (reason: string) => void;
  readonly bind?: () => Partial<SheetBinding>;
  /** What takes the focus before anything else, where the content's own props leave it open. */
  readonly preferredFocus?: (content: HTMLElement) => HTMLElement | undefined;
};

/** What the engine under a popup is told once. */
export type PopupLayerOptions = {
  readonly preset: PopupPresetName;
  readonly behavior?: Partial<PopupPreset> | undefined;
  readonly store: PrimitiveStore<AnyPopupState>;
  readonly position?: Position | undefined;
  readonly owner: { readonly component: string; readonly id: string };
  readonly trigger: () => HTMLElement | undefined;
  /** The trigger that it opened from, where that may be another one by now. */
  readonly returnTrigger?: (() => HTMLElement | undefined) | undefined;
  readonly contains?: ((target: Node, event?: Event) => boolean) | undefined;
  readonly close: (request: CloseRequest & { readonly reason: string }) => void;
  readonly modal: () => ModalTriple;
  readonly parent?: (() => Layer | undefined) | undefined;
  readonly persistent?: (() => readonly Element[]) | undefined;
  /** Where the focus goes when it closes; "trigger" or nothing leaves that to the popup. */
  readonly finalFocus?: (() => Target | undefined) | undefined;
  readonly onEscape?: ((event: KeyboardEvent) => void) | undefined;
  readonly onShow?: ((layer: Layer) => unknown) | undefined;
  readonly onOpenChange?: ((open: boolean, closed?: PopupCloseResult) => void) | undefined;
  readonly onOpenChangeComplete?: ((open: boolean, closed?: PopupCloseResult) => void) | undefined;
};
