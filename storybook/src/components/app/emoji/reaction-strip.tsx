/*
 * Draws a row of emoji buttons and reports the one the person settles on through `onReact`. The
 * primitive holds a single piece of state, the previewed emoji, and the pointer, focus and key
 * events of the buttons all go to one preview helper that works on it. A press and the agent's
 * `react` both end in that helper's `choose`. The parts made from the primitive are then rendered
 * once per emoji.
 */
import { useContext } from 'react';
import { Emoji } from '#storybook/src/components/app/emoji/emoji.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { ToolbarButton } from '#weftkit/bindings/toolbar.tsx';
import { ToolbarContext } from '#weftkit/bindings/toolbar-context.tsx';
import { createPreview } from '#weftkit/core/foundation/direct-manipulation/preview.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

type ReactionStripProps = {
  readonly emoji: readonly string[];
  readonly onReact: (emoji: string) => void;
  readonly className?: string | undefined;
};

const labelOf = (emoji: string) => `React with ${emoji}`;

const reactionStrip = definePrimitive({
  name: 'reaction-strip',
  options: { onReact: typed<(emoji: string) => void>('callback') },
  state: () => ({ previewed: null as string | null }),
  api(context) {
    const preview = createPreview(context, {
      key: 'previewed',
      slot: 'emoji',
      label: labelOf,
      choose(emoji) {
        context.options().onReact?.(emoji);
        return true;
      },
    });
    return {
      react(emoji: string) {
        // An agent's call fails with an error when there is no handler, whereas `choose` above
        // skips a missing handler and still returns true.
        if (!context.options().onReact) throw new Error("Reactions aren't open here.");
        return preview.choose(emoji);
      },
      internal: preview,
    };
  },
  agent: { actions: ['react'] },
  slots: (slot) => ({
    root: slot({}),
    emoji: slot({
      focus: 'native',
      keys: ['Enter', 'Space', 'Escape'],
      props: { value: 'key' },
      // The attribute is present, though empty, on the previewed button and left off the others,
      // which is what the `data-previewed:` classes match. `touch-action:none` keeps the browser
      // from taking a touch slide for scrolling, which would cancel the pointer events.
      attrs: ({ previewed }, { props: { value } }) => ({
        type: 'button',
        'aria-label': labelOf(value),
        'data-previewed': previewed === value ? '' : undefined,
        style: 'touch-action:none',
      }),
      press: ({ api, props }, event) => api.internal.choose(props.value, { event }),
      on: {
        pointerdown: (event, { api, props, el }) =>
          api.internal.pointerdown(event, props.value, el.parentElement ?? el),
        // While something is being slid, `||` stops at `dragging()`, so plain hovering can't
        // interfere with the drag. Leaving a button follows the same rule.
        pointerenter: (event, { api, props }) =>
          api.internal.dragging() ||
          api.internal.show(props.value, { reason: 'item-hover', event }),
        pointerleave: (event, { api }) =>
          api.internal.dragging() || api.internal.clear({ reason: 'focus-out', event }),
        focusout: (event, { api }) => api.internal.clear({ reason: 'focus-out', event }),
        keydown(event, { api, props }) {
          // The pointer may rest on another one.
          const chooses = event.key === 'Enter' || event.key === ' ';
          // With the pointer on 👍 and the focus on 🎉, Enter first moves the preview to 🎉. This has
          // to come before the key is handled.
          if (chooses) api.internal.show(props.value, { reason: 'focus', event });
          api.internal.keydown(event, props.value);
        },
      },
    }),
  }),
});

const Parts = createParts(reactionStrip, { root: 'div', emoji: 'button' });

/** Reactions to give with one press, which may also slide to the right one. */
export function ReactionStrip({ emoji, onReact, className }: ReactionStripProps) {
  const inToolbar = useContext(ToolbarContext) !== undefined;
  return (
    <Parts.Root
      onReact={onReact}
      data-agent-confirm="Reacts to this message as you"
      className={cn('flex', className)}
    >
      {emoji.map((each) => {
        const button = (
          <Parts.Emoji
            key={each}
            value={each}
            className="grid size-7 place-items-center rounded-row text-subject leading-none transition-[background-color,scale] duration-quick active:bg-accent-strong data-previewed:bg-accent motion-safe:data-previewed:scale-115"
          >
            <Emoji emoji={each} />
          </Parts.Emoji>
        );
        // React needs the key on the outermost element of the list, so the toolbar button carries
        // it too.
        return inToolbar ? <ToolbarButton key={each} render={button} /> : button;
      })}
    </Parts.Root>
  );
}
