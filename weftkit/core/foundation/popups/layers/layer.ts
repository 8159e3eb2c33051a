/** An open popup, as everything else in the page sees it. */
export interface Layer {
  /** The layer that it was opened from: what's inside this one counts as inside that one. */
  readonly parent: Layer | undefined;
  /** The modal layer that it was opened from by code, wherever it's rendered. */
  readonly openedOver: Layer | undefined;
  readonly active: boolean;
  /** Closed, but still shown while its exit runs. */
  readonly exiting: boolean;
  /** Whether a press outside stays with the popup, rather than reaching the page as well. */
  readonly modal: boolean;
  /** Whether it keeps the page's shortcuts from running. */
  readonly blocking: boolean;
  /** What makes a press outside count. */
  readonly outsidePress: 'pointerdown' | 'click';
  /** Whether a press that dismisses it dismisses nothing beneath it. */
  readonly shield: boolean;
  readonly component: string;
  readonly id: string;
  readonly el: HTMLElement;
  /** Everything that shows the popup: its element, and its backdrop if it has one. */
  readonly parts: readonly HTMLElement[];
  /** The place among all layers ever pushed, given by `pushLayer`. */
  order: number;
  contains(node: Node, event?: Event): boolean;
  /** Whether a point of the window lies on the backdrop and outside the popup. */
  overBackdrop(x: number, y: number): boolean;
  /** Where the focus would go if it closed now. */
  returnTarget(accepts?: (element: HTMLElement) => boolean): HTMLElement | undefined;
  onOutsidePress?(event: MouseEvent): void;
  onEscape?(event: KeyboardEvent): void;
  onBlur?(event: FocusEvent): void;
  /** Whether nothing outside it can be used. */
  readonly freezes: boolean;
  /** Whether Tab goes round inside it. */
  readonly trapsTab: boolean;
  /** Whether the popup or its trigger lies in an element. */
  isIn(outer: Element): boolean;
  /** Shows the popup anew, above those that were shown later. */
  showAgain(): void;
  /** Keeps one more element usable; there while the layer holds the rest of the page inert. */
  keep?: ((element: Element) => () => void) | undefined;
}
