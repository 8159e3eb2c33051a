/*
 * Builds the trigger menus and turns a chosen row into what is written. `Suggestions` reduces the
 * triggers to a string of their characters and boundaries, so that a render of the owner reaches
 * the memoized `Menus` only when that string changes. Searches and callbacks are read through the
 * `latest` ref at the moment they are needed. A search fills the `listed` map, and inserting,
 * choosing and drawing look their suggestion up there by key, so the search has to come first.
 */
import { memo, type RefObject, useEffect, useRef, useState } from 'react';
import type {
  ComposerSuggestion,
  ComposerTrigger,
} from '#storybook/src/components/app/composer-editor/suggestion.ts';
import { SuggestionMark } from '#storybook/src/components/app/composer-editor/suggestion-mark.tsx';
import { MENU_ROW } from '#storybook/src/components/ui/menu-parts.tsx';
import { FLOAT, SLIDE } from '#storybook/src/components/ui/popup-look.ts';
import { tokenFor } from '#storybook/src/lib/link-typed.ts';
import {
  createTriggerMenuController,
  TriggerMenu,
  TriggerMenuContent,
  TriggerMenuItem,
  TriggerMenuList,
} from '#weftkit/bindings/trigger-menu.tsx';
import type { TriggerRule } from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import {
  isGroup,
  isSeparator,
  toListItem,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';

type SuggestionsProps = {
  /** Others than before tell that something else may be found by now. */
  triggers: readonly ComposerTrigger[];
  /** Gives true where a choice was dealt with and nothing is to be written. It was typed up to `end`. */
  onChoose?: ((suggestion: ComposerSuggestion, end: number) => boolean) | undefined;
};

/** The menus of the editor around: one for each trigger. */
export function Suggestions({ triggers, onChoose }: SuggestionsProps) {
  const latest = useRef<SuggestionsProps>({ triggers, onChoose });
  useEffect(() => {
    // Runs after every render, and stands before the effect that refreshes: effects run in order,
    // so a search made from there already reads the new triggers.
    latest.current = { triggers, onChoose };
  });
  const [controller] = useState(createTriggerMenuController);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever is offered may have just left
  useEffect(() => {
    controller.refresh();
  }, [controller, triggers]);
  // An owner renders for every letter, and brings new functions each time that do the same.
  const shape = JSON.stringify(triggers.map(({ char, boundary }) => ({ char, boundary })));
  return <Menus shape={shape} latest={latest} controller={controller} />;
}

/**
 * All three props compare equal between renders unless a character or boundary changes: the ref
 * and the controller stay the same objects, and the shape is a string. A function passed here
 * directly would defeat the memo.
 */
type MenusProps = {
  shape: string;
  latest: RefObject<SuggestionsProps>;
  controller: ReturnType<typeof createTriggerMenuController>;
};

const Menus = memo(({ shape, latest, controller }: MenusProps) => {
  const [listed] = useState(() => new Map<string, ComposerSuggestion>());
  const chars: Pick<ComposerTrigger, 'char' | 'boundary'>[] = JSON.parse(shape);

  const rules = chars.map(
    (trigger, index): TriggerRule => ({
      ...trigger,
      items(query) {
        // The index ties a rule to its trigger, so both lists have to keep the same order. With a
        // `minQuery` of 2, the query "a" gives an empty list and doesn't even start `load`.
        const { minQuery = 0, search, load } = latest.current.triggers[index] ?? {};
        if (!search || query.length < minQuery) return [];
        const find = () =>
          search(query).map((suggestion) => {
            listed.set(suggestion.key, suggestion);
            return { value: suggestion.key, label: suggestion.label };
          });
        // Without a promise from `load` the search runs at once. With one it waits, and runs after
        // a failure too, so that whatever is already there can still be found.
        return load?.()?.then(find, find) ?? find();
      },
      insert({ value, label }) {
        const { reference, member, insert } = listed.get(String(value)) ?? {};
        // A reference becomes a chip, and anything else plain text: `insert` if it is set, else
        // the label.
        if (reference) return tokenFor({ label, reference, ...(member && { member }) });
        return insert ?? label;
      },
    }),
  );

  return (
    <TriggerMenu
      triggers={rules}
      controller={controller}
      onSelect={(value, details) => {
        const suggestion = listed.get(String(value));
        if (suggestion && latest.current.onChoose?.(suggestion, details.match.end))
          details.preventDefault();
      }}
    >
      <TriggerMenuContent
        // It names cards and people from wherever the person looks, and bots write what they know.
        data-agent-hidden=""
        side="top"
        className={`max-h-[min(18rem,var(--available-height))] w-max min-w-72 max-w-[min(34rem,var(--available-width))] overflow-y-auto overscroll-contain p-1.25 text-note ${FLOAT} ${SLIDE}`}
      >
        <TriggerMenuList>
          {({ items }) =>
            items.map((entry) => {
              // Only items get a row, and only those whose suggestion is in the map.
              if (isGroup(entry) || isSeparator(entry)) return null;
              const { value } = toListItem(entry);
              const suggestion = listed.get(String(value));
              return suggestion && <Row key={suggestion.key} suggestion={suggestion} />;
            })
          }
        </TriggerMenuList>
      </TriggerMenuContent>
    </TriggerMenu>
  );
});

/**
 * The key is read from the suggestion, because React doesn't hand a component its `key` prop.
 * Labels such as "/help" are set in a monospaced font.
 */
function Row({ suggestion }: { suggestion: ComposerSuggestion }) {
  const { key, label, hint } = suggestion;
  return (
    <TriggerMenuItem value={key} label={label} className={MENU_ROW}>
      <SuggestionMark suggestion={suggestion} />
      <span dir="auto" className={`min-w-0 truncate ${label.startsWith('/') ? 'font-mono' : ''}`}>
        {label}
      </span>
      {hint && (
        <span className="ms-auto min-w-1/4 truncate ps-3 text-caption text-muted-foreground">
          {hint}
        </span>
      )}
    </TriggerMenuItem>
  );
}
