/** How each kind of popup treats the keyboard, the focus and what happens outside it. */

/** What a popup's `modal` state may say: everything, only the pointer, or only the focus. */
export type ModalSetting = boolean | 'pointer' | 'trap-focus';

export type ModalTriple = {
  /** A press outside only closes the popup, and nobody else hears it. */
  readonly consumeOutsidePress: boolean;
  readonly trapFocus: boolean;
  /** Nothing else in the page can be used, and it doesn't scroll. */
  readonly inertAndLock: boolean;
};

/**
 * What Tab does in a popup: what it does everywhere, close it, stay inside, or move on as if the
 * popup stood right after its trigger.
 */
export type TabMode = 'native' | 'close' | 'trap' | 'flow';

export type PopupPreset = {
  readonly tab: TabMode | ((modal: ModalTriple) => TabMode);
  /** Whether it closes when the window loses the focus; "iframe" only when a frame took it. */
  readonly blur: 'always' | 'never' | 'iframe';
  readonly outsidePress: 'pointerdown' | 'click';
  /** A press outside closes nothing beneath it. */
  readonly shield: boolean;
  /** The trigger can be used while the rest of the page can't. */
  readonly keepTrigger: boolean;
  /** It takes the focus also when it's open from the start. */
  readonly focusOnMount: boolean;
  /** With Tab flowing on, focus elsewhere closes it. */
  readonly dismissOnFocusLoss: boolean;
  /** The back gesture of touch systems closes it. */
  readonly closeWatcher: boolean;
  /** The page's shortcuts don't run beneath it. */
  readonly blocking: boolean | ((modal: ModalTriple) => boolean);
  /** It takes the focus when it opens, and gives it back. */
  readonly movesFocus: boolean;
};

const trapOrFlow = ({ trapFocus }: ModalTriple): TabMode => (trapFocus ? 'trap' : 'flow');

const menu: PopupPreset = {
  tab: 'close',
  blur: 'always',
  outsidePress: 'pointerdown',
  shield: false,
  keepTrigger: true,
  focusOnMount: false,
  dismissOnFocusLoss: true,
  closeWatcher: false,
  blocking: false,
  movesFocus: true,
};

export const popupPresets = {
  menu,
  select: menu,
  combobox: { ...menu, tab: 'native' },
  popover: { ...menu, tab: trapOrFlow, blur: 'iframe' },
  dialog: {
    tab: trapOrFlow,
    blur: 'never',
    outsidePress: 'click',
    shield: true,
    keepTrigger: false,
    focusOnMount: true,
    dismissOnFocusLoss: false,
    closeWatcher: true,
    blocking: ({ inertAndLock }) => inertAndLock,
    movesFocus: true,
  },
  tooltip: { ...menu, tab: 'native', movesFocus: false },
  hoverCard: { ...menu, tab: 'flow' },
  navigationMenu: { ...menu, tab: 'flow', blur: 'never' },
} satisfies Record<string, PopupPreset>;

export type PopupPresetName = keyof typeof popupPresets;

/** A popup's own settings win over those of its kind. */
export function resolveBehavior(
  name: PopupPresetName,
  overrides: Partial<PopupPreset> = {},
): PopupPreset {
  const given = Object.entries(overrides).filter(([, setting]) => setting !== undefined);
  return { ...popupPresets[name], ...Object.fromEntries(given) };
}

export const modalTriple = (modal: ModalSetting): ModalTriple => ({
  consumeOutsidePress: modal === true || modal === 'pointer',
  trapFocus: modal === true || modal === 'trap-focus',
  inertAndLock: modal === true,
});
