/** The options of a trigger menu, and its state. */
import type {
  TriggerItem,
  TriggerRule,
} from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import type { ListState } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { noListing } from '#weftkit/core/foundation/lists/engine/listing.ts';
import type { FieldName } from '#weftkit/core/foundation/lists/parts/field-name.ts';
import {
  dismissOptions,
  openOptions,
  popupState,
} from '#weftkit/core/foundation/popups/popup/popup-state.ts';
import type { PopupState } from '#weftkit/core/foundation/popups/popup/popup-types.ts';
import type { EditorAdapter } from '#weftkit/core/foundation/text/editor-adapter.ts';

const { container, open, onOpenChange, onOpenChangeComplete, controller } = openOptions;

export const triggerMenuOptions = {
  container,
  open,
  onOpenChange,
  onOpenChangeComplete,
  controller,
  ...dismissOptions,
  triggers: typed<readonly TriggerRule[]>('value'),
  /** What people type into, where that isn't the menu's own field or the editor around. */
  editor: typed<EditorAdapter>('value'),
  onQueryChange:
    typed<
      (
        query: string,
        details: GivenDetails & { readonly trigger: string; readonly argument: string | undefined },
      ) => void
    >('callback'),
  onSelect: typed<NonNullable<TriggerItem['onSelect']>>('action'),
  /** What is said when a choice takes its time. */
  pendingAnnouncement: 'string',
  /** How loading stands, for owners who load by themselves. */
  status: 'string',
  autoHighlight: 'boolean',
  loop: 'boolean',
  /** Opens the menu where a trigger stands already; an empty one turns that off. */
  shortcut: 'string',
} as const;

export type TriggerMenuOptions = OptionValues<typeof triggerMenuOptions>;

export type TriggerMenuState = PopupState &
  ListState & {
    /** Whether the person stepped through the list. */
    navigated: boolean;
    query: string;
    /** The name of the argument that is being written. */
    argument: string | undefined;
    hint: string;
    items: ListData | undefined;
    /** How loading stands: "idle", "loading" or "error". */
    status: string;
    editor: EditorAdapter | undefined;
    /** What names the editor names the list as well. */
    fieldName: FieldName | null;
    /** Whether a list stands in the content, which is the list itself otherwise. */
    listed: boolean;
    hasEmpty: boolean;
    /** Whether the content has been laid out once. */
    settled: boolean;
    /** Grows when items come or go. */
    mounts: number;
    groupLabels: readonly string[];
    /** How many choices still wait for something. */
    pending: number;
  };

export const triggerMenuState = (options: TriggerMenuOptions): TriggerMenuState => ({
  ...popupState(options),
  highlighted: null,
  listing: noListing,
  navigated: false,
  query: '',
  argument: undefined,
  hint: '',
  items: undefined,
  status: 'idle',
  editor: options.editor,
  fieldName: null,
  listed: false,
  hasEmpty: false,
  settled: false,
  mounts: 0,
  groupLabels: [],
  pending: 0,
});

export const syncTriggerMenu = ({ open, editor, status }: TriggerMenuOptions) => ({
  ...(open !== undefined && { open }),
  ...(editor && { editor }),
  ...(status !== undefined && { status }),
});
