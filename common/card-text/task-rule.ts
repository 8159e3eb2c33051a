/*
 * Turns bullet lists whose items all begin with a box into task lists, by renaming their tokens in
 * place before nodes are built from them.
 */
import type { MarkdownIt, Token } from 'markdown-it';

const MARK = /^\[[ xX]\](?:\s+|$)/;

/** Reads lists of "- [x] done" as tasks. Where other things stand among them, it stays a list like any other. */
export function taskRule(markdown: MarkdownIt) {
  // Has to run before the inline step: the box is cut from the raw content, which is split into
  // inline tokens afterwards.
  markdown.core.ruler.after('block', 'tasks', ({ tokens }) => {
    for (const [at, token] of tokens.entries()) {
      if (token.type === 'bullet_list_open') markTasks(tokens, at);
    }
  });
}

function markTasks(tokens: Token[], at: number) {
  const { level = 0 } = tokens[at] ?? {};
  const end = tokens.findIndex((token, index) => index > at && token.level === level);
  const items = tokens.slice(at, end).flatMap((open, index) => {
    // Behind an item's opening come that of its paragraph and then its text. An empty item has no
    // inline token here, which keeps the whole list plain.
    const text = tokens[at + index + 2];
    return open.type === 'list_item_open' && open.level === level + 1 ? [{ open, text }] : [];
  });
  if (!items.every(({ text }) => text?.type === 'inline' && MARK.test(text.content))) return;
  for (const { open, text } of items) {
    if (!text) continue;
    open.meta = { checked: !text.content.startsWith('[ ]') };
    text.content = text.content.replace(MARK, '');
  }
  // Lists within the items lie two levels deeper and are judged on their own.
  for (const token of tokens.slice(at, end + 1)) {
    if (token.level === level) token.type = token.type.replace('bullet', 'task');
    if (token.level === level + 1) token.type = token.type.replace('list_item', 'task_item');
  }
}
