/*
 * Shows preformatted text under a caption bar that holds a label, the caller's own buttons and a
 * copy button. The text to copy is read from the rendered element through a ref, so the children
 * may be highlighted markup and no separate plain string has to be passed in.
 */
import { Check, Copy } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useCopy } from '#storybook/src/hooks/use-copy.ts';
import { cn } from '#storybook/src/lib/cn.ts';

type CodeBlockProps = {
  /**
   * Names the block in the caption unless a title is given, and in the copy button's accessible
   * name even then. An empty string counts as missing.
   */
  language?: string | undefined;
  /** Stands in place of the language. */
  title?: string | undefined;
  /** Buttons beside the one that copies. */
  actions?: ReactNode;
  className?: string | undefined;
  children?: ReactNode;
};

/** What the highlighter marks, in ink and the one accent. */
const COLOURS =
  '[&_:is(.hljs-comment,.hljs-quote,.hljs-meta)]:text-muted-foreground [&_:is(.hljs-number,.hljs-literal,.hljs-string,.hljs-regexp,.hljs-symbol)]:text-primary [&_:is(.hljs-keyword,.hljs-selector-tag,.hljs-built_in,.hljs-name,.hljs-section)]:font-semibold [&_.hljs-deletion]:text-destructive [&_.hljs-addition]:text-success';

export function CodeBlock({ language, title, actions, className, children }: CodeBlockProps) {
  // Read only when the button is pressed: textContent joins the text of nested elements and drops
  // their markup. The ref holds the pre alone, which keeps the caption out of what is copied.
  const code = useRef<HTMLPreElement>(null);
  const { copied, copy } = useCopy();
  return (
    <figure className={cn('w-fit min-w-48 max-w-[min(100%,42rem)] rounded-lg bg-muted', className)}>
      <figcaption className="flex h-8 items-center gap-1 ps-3.5 pe-1.5 font-mono text-caption text-muted-foreground">
        <span className="me-auto truncate pe-3">{title || language || 'text'}</span>
        {actions}
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={copied ? 'Copied' : `Copy ${language || 'plain text'} code`}
          title={copied ? 'Copied' : 'Copy'}
          onClick={() => void copy(code.current?.textContent ?? '')}
        >
          {copied ? <Check className="size-3.5" /> : <Copy className="size-3.5" />}
        </Button>
      </figcaption>
      <pre
        ref={code}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: long lines are read by scrolling
        tabIndex={0}
        dir="ltr"
        className={`max-h-120 overflow-auto px-3.5 pb-2.75 font-mono text-note leading-5 [font-feature-settings:'calt'_0] ${COLOURS}`}
      >
        {children}
      </pre>
    </figure>
  );
}
