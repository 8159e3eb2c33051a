/** A text of at most `limit` units, which never ends in half a character. */
export function cutText(text: string, limit = Number.POSITIVE_INFINITY) {
  if (text.length <= limit) return text;
  const isHalf = /[\uD800-\uDBFF]/.test(text.charAt(limit - 1));
  return text.slice(0, isHalf ? limit - 1 : limit);
}
