/**
 * The field in which messages are written: plain text, in which names stand as chips.
 *
 * To its owner it is one text, with a link for each chip.
 */
import { type ComponentProps, useEffect, useMemo, useRef, useState } from 'react';
import { fromToken, referenceCodec } from '#common/texts/references.ts';
import type { Token } from '#common/texts/token.ts';
import {
  follow,
  fromOutside,
  linkNames,
  toText,
  written,
} from '#storybook/src/components/app/composer-editor/composer-text.ts';
import type {
  ComposerSuggestion,
  ComposerTrigger,
} from '#storybook/src/components/app/composer-editor/suggestion.ts';
import { Suggestions } from '#storybook/src/components/app/composer-editor/suggestions.tsx';
import { linkNameAtCaret } from '#storybook/src/components/app/composer-editor/typed-name.ts';
import { ReferenceChip } from '#storybook/src/components/app/reference-chip/reference-chip.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import {
  createTokenInputController,
  TokenInput,
  type TokenInputController,
  TokenInputEditor,
  TokenInputToken,
} from '#weftkit/bindings/token-input.tsx';
import type { TokenInputValue } from '#weftkit/core/components/token-input/token-input-model.ts';
import type { TokenInputChange } from '#weftkit/core/components/token-input/token-input-state.ts';

type ComposerEditorProps = Omit<
  ComponentProps<typeof TokenInputEditor>,
  'onSubmit' | 'children' | 'className'
> & {
  text: string;
  onTextChange: (text: string) => void;
  triggers: readonly ComposerTrigger[];
  /** Gives true where a choice was dealt with and nothing is to be written. It was typed up to `end`. */
  onChoose?: ((suggestion: ComposerSuggestion, end: number) => boolean) | undefined;
  onSubmit: () => void;
  disabled?: boolean | undefined;
  maxLength?: number | undefined;
  controller?: TokenInputController | undefined;
  className?: string | undefined;
};

/** A way to write into the editor and to focus it, for whoever stands around it. */
export function useComposerController(): TokenInputController {
  const [controller] = useState(createTokenInputController);
  return controller;
}

const FIELD =
  'relative max-h-[50dvh] min-h-9 overflow-y-auto overscroll-contain scroll-py-2 py-1.75 text-read outline-hidden data-disabled:cursor-not-allowed data-disabled:opacity-50';
/** Out of the text's way, so that the caret stands where writing begins. */
const PLACEHOLDER =
  'before:pointer-events-none before:absolute before:inset-x-0 before:truncate before:text-muted-foreground data-empty:not-data-composing:before:content-[attr(aria-placeholder)]';

export function ComposerEditor({
  text,
  onTextChange,
  triggers,
  onChoose,
  onSubmit,
  disabled,
  maxLength,
  controller,
  className,
  onKeyDown,
  onPaste,
  onDrop,
  ...props
}: ComposerEditorProps) {
  const own = useComposerController();
  const input = controller ?? own;
  const [state, setState] = useState(() => fromOutside(text));
  const followed = follow(state, text);
  const current = useMemo(() => linkNames(followed, triggers), [followed, triggers]);
  if (current !== state) setState(current);

  /** The newest text, also where two changes come before the next render. */
  const newest = useRef(current.text);
  const latest = useRef({ triggers, onTextChange });
  useEffect(() => {
    newest.current = current.text;
    latest.current = { triggers, onTextChange };
  });
  const linked = current.outside && current.text !== text ? current.text : undefined;
  useEffect(() => {
    if (linked !== undefined) latest.current.onTextChange(linked);
  }, [linked]);

  function change(value: TokenInputValue, details: TokenInputChange) {
    const next = toText(value);
    const { length } = newest.current;
    if (maxLength !== undefined && next.length > maxLength && next.length > length) {
      details.cancel();
      // A letter is missed at once, and the count beside it tells why.
      if (details.reason !== 'input-change') tellTooLong(maxLength);
      return;
    }
    const typed = details.reason === 'input-change';
    newest.current = next;
    setState((before) => written(before, { text: next, value, typed }));
    onTextChange(next);
    if (typed && next.length > length) {
      queueMicrotask(() => linkNameAtCaret(input, latest.current.triggers));
    }
  }

  return (
    <div data-slot="composer-field" className="min-w-0 flex-1">
      <TokenInput
        controller={input}
        value={current.value}
        onValueChange={change as NonNullable<ComponentProps<typeof TokenInput>['onValueChange']>}
        onSubmit={onSubmit}
        disabled={disabled}
        codec={referenceCodec}
        renderToken={renderToken}
      >
        <TokenInputEditor
          {...props}
          className={cn(FIELD, PLACEHOLDER, className)}
          // Files are the owner's, who has to see them before the text does.
          onPasteCapture={onPaste}
          onDropCapture={onDrop}
          onKeyDown={(event) => {
            // What the text or a menu took is done with.
            if (!event.defaultPrevented) onKeyDown?.(event);
          }}
        />
        <Suggestions triggers={triggers} onChoose={onChoose} />
      </TokenInput>
    </div>
  );
}

const tellTooLong = (most: number) =>
  toast.error(`Messages here are up to ${most} characters`, { id: 'too-long' });

const renderToken = (token: Token) => {
  const reference = fromToken(token);
  return (
    <TokenInputToken className="rounded-xs selection:bg-transparent data-selected:outline-2 data-selected:outline-ring">
      {reference ? (
        <ReferenceChip
          reference={reference}
          member={(token.data as { member?: MemberLook } | undefined)?.member}
          interactive={false}
          className="pointer-events-none"
        />
      ) : (
        token.label
      )}
    </TokenInputToken>
  );
};
