/**
 * How the pieces of one popup know each other.
 *
 * A component names its features in a preset, `createPopup` makes them around one core, and the
 * component's slots reach them through it.
 */
import type { changeFrom } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import type {
  Anchor,
  PlacementOptions,
  Position,
} from '#weftkit/core/foundation/platform/anchor.ts';
import type { Side } from '#weftkit/core/foundation/platform/sides.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import type {
  ModalSetting,
  PopupPreset,
  PopupPresetName,
} from '#weftkit/core/foundation/popups/popup/behavior.ts';
import type {
  AnyPopupState,
  CloseRequest,
  FocusReturn,
  Opener,
  OpenRequest,
  PopupBinding,
  PopupCloseResult,
  PopupOptions,
  PopupRules,
  Presentation,
  SheetBinding,
  TakeOver,
  Target,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';

/** What everybody may do with a popup. */
export interface PopupApi {
  isOpen(): boolean;
  setOpen(open: boolean, details?: Pick<CloseRequest, 'reason' | 'event'>): boolean;
  /** Settles when the popup closes again. */
  open(request?: OpenRequest): Promise<PopupCloseResult>;
  /** Tells whether it closed: its owner may refuse. */
  close(request?: Omit<CloseRequest, 'focus'>): boolean;
  toggle(details?: Pick<CloseRequest, 'reason' | 'event'>): boolean;
  getPayload(): unknown;
  /** Focuses the trigger. */
  focus(): void;
  /** For the component's own parts. */
  readonly internal: PopupInternals;
}

/** The open and close steps that every open and close goes through. */
export interface OpenSteps {
  show(request: OpenRequest, openReason?: string): Promise<PopupCloseResult>;
  /** As `show`, and tells whether it opened. */
  attempt(
    request: OpenRequest,
    openReason?: string,
  ): { readonly opened: boolean; readonly result: Promise<PopupCloseResult> };
  hide(request?: CloseRequest): boolean;
  takeOver(to: TakeOver): void;
  /** What the open popup was asked to stand at, if that wasn't left to it. */
  anchor(): Anchor | undefined;
}

/** The content element while it's in the page: above it, in front of the others, with the focus. */
export interface PopupLayer {
  bind(element: HTMLElement, binding: PopupBinding): () => void;
  /** A backdrop that appears when the content is already shown. */
  backdrop(element: HTMLElement): () => void;
  keydown(event: KeyboardEvent): void;
  triggerKeydown(event: KeyboardEvent): void;
  /** Notes how the popup is about to open. */
  opening(by: Opener, event?: Event): void;
  opener(): Opener;
  /** Hears every open and close; on close it gives the result. */
  observe(listener: (open: boolean) => PopupCloseResult | undefined): void;
  requestClose(reason: string, event?: Event): void;
  returnFocus(mode: FocusReturn): void;
  initialFocus(): void;
  place(): void;
  checkPlacement(): void;
  updateModal(): void;
  layer(): Layer | undefined;
  /** The content while it's shown. */
  element(): HTMLElement | undefined;
}

export type TriggerProps = {
  readonly disabled?: boolean | undefined;
  readonly focusableWhenDisabled?: boolean | undefined;
  readonly payload?: unknown;
};

type ContentProps = Partial<PlacementOptions> & {
  readonly anchor?: Anchor | string | undefined;
  readonly initialFocus?: Target | undefined;
  readonly finalFocus?: Target | undefined;
  readonly keepMounted?: boolean | undefined;
  readonly inline?: boolean | undefined;
};

export interface Dismissal {
  allows(reason: string, event?: Event): boolean;
  readonly sheet: Pick<SheetBinding, 'dismissible' | 'onDismissAttempt'>;
}

export type PopupChange = ReturnType<typeof changeFrom<AnyPopupState>>;

export interface Payload {
  /** Gives what takes it back, for an open that is refused. */
  opening(trigger: string | undefined, payload: unknown, details: GivenDetails): () => void;
  handOver(trigger: string | undefined, payload: unknown, details: GivenDetails): void;
  reopening(request: OpenRequest, details: GivenDetails): boolean;
}

export interface PresentationFeature {
  /** How it would be shown if it opened now. */
  resolve(): Presentation;
  open(): void;
  bind(element: HTMLElement, binding: SheetBinding): () => void;
}

/** What a trigger carries, by its key and its props. */
type TriggerAttrs = (
  state: AnyPopupState,
  id: string,
  key: string,
  props: TriggerProps,
  role?: string,
) => Attributes;

export interface PressOpening {
  press(key: string, props: TriggerProps, event: Event): void;
  /** Tells whether it dealt with the key. */
  keydown(event: KeyboardEvent, element: HTMLElement, key: string, props: TriggerProps): boolean;
  contains(target: Node, event?: Event): boolean;
  initialFocus(
    content: HTMLElement,
    setting?: Target,
    preferred?: (content: HTMLElement) => HTMLElement | undefined,
  ): HTMLElement | undefined;
  contentAttrs(state: AnyPopupState, id: string, role?: string): Attributes;
  readonly triggerAttrs: TriggerAttrs;
}

export interface HoverOpening {
  /** Without a key, the pointer entered the content. */
  enter(event: PointerEvent, key?: string, payload?: unknown): void;
  leave(event: PointerEvent): void;
  leaveContent(event: PointerEvent): void;
  clear(): void;
}

export interface FocusOpening {
  enter(key: string, payload: unknown, event: FocusEvent): void;
  leave(event: FocusEvent): void;
  /** Tells whether the key is for the page alone. */
  keydown(event: KeyboardEvent): boolean;
  readonly triggerAttrs: TriggerAttrs;
  clear(): void;
}

export interface WarmGroup {
  delay(wanted: number): number;
  opening(event?: Event): void;
  change(open: boolean): void;
  /** Whether the popup opened without delay, since another one was just there. */
  instant(): boolean;
  join(): void;
}

export interface TriggerName {
  contentAttrs(state: AnyPopupState, id: string): Attributes;
}

export interface Placement {
  readonly position: Position;
  prepare(): void;
  /** What a content's `anchor` prop means. */
  anchor(
    content: Element,
    setting: Anchor | string | undefined,
    fallback: () => Anchor | undefined,
  ): Anchor | undefined;
  options(
    props: PlacementOptions,
    defaults: PlacementOptions,
    arrow?: PlacementOptions['arrow'],
  ): PlacementOptions;
}

/** Keeps the browser's own looks of popovers away. */
export interface StyleReset {
  prepare(name: string, contentSlot: string): void;
  bind(element: HTMLElement): void;
}

/** What a kind of popup is made of. A feature that it doesn't name isn't made. */
export type PopupFeaturePreset = {
  readonly behavior: PopupPresetName;
  readonly role?: string;
  /** The `modal` state where the options leave it open. */
  readonly modal?: ModalSetting;
  readonly payload?: (store: PopupCore['store'], change: PopupChange) => Payload;
  readonly dismissal?: (options: () => PopupOptions, rules: PopupRules) => Dismissal;
  readonly placement?: Placement;
  readonly presentation?: (core: PopupCore, dismissal?: Dismissal) => PresentationFeature;
  readonly press?: (core: PopupCore) => PressOpening;
  readonly hover?: (core: PopupCore, group?: WarmGroup) => HoverOpening;
  readonly focus?: (core: PopupCore) => FocusOpening;
  readonly group?: (core: PopupCore) => WarmGroup;
  readonly triggerName?: (core: PopupCore) => TriggerName;
  readonly resetStyles?: StyleReset;
  readonly side?: Side;
  readonly delay?: number;
  readonly closeDelay?: number;
  readonly focusDelay?: number;
};

/** What every feature of one popup works with. */
export interface PopupCore
  extends Pick<
    PrimitiveContext<PopupOptions, AnyPopupState>,
    'id' | 'label' | 'store' | 'options' | 'onOptions' | 'onDestroy' | 'element' | 'parts'
  > {
  readonly role: string | undefined;
  readonly preset: PopupFeaturePreset;
  readonly popup: PopupLayer;
  readonly control: OpenSteps;
  readonly triggerSlot: string;
  readonly rules: PopupRules;
  triggerElement(): HTMLElement | undefined;
  triggerDisabled(key: string): boolean;
  contentProps(key?: string): ContentProps;
}

/** The core with the features that its preset names. */
export interface PopupInternals extends PopupCore {
  readonly dismissal: Dismissal | undefined;
  readonly presentation: PresentationFeature | undefined;
  readonly press: PressOpening | undefined;
  readonly group: WarmGroup | undefined;
  readonly hover: HoverOpening | undefined;
  readonly focus: FocusOpening | undefined;
  readonly triggerName: TriggerName | undefined;
}

/** What `createPopup` is told of a component. */
export type PopupConfig = {
  readonly preset: PopupFeaturePreset;
  /** The slots of its content and its triggers, where they aren't "content" and "trigger". */
  readonly slot?: string;
  readonly trigger?: string;
  readonly role?: string;
  readonly behavior?: Partial<PopupPreset>;
  readonly rules?: (core: PopupCore) => PopupRules;
};
