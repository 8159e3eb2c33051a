/** Where the links and pictures of a message may lead: references, channels, our uploads, the web. */

import { channelLink } from '#common/texts/chat-dialect/channel-link.ts';
import {
  element,
  type MarkdownElement,
  type TreeStep,
  wordsOf,
} from '#common/texts/markdown/tree.ts';
import { referenceFromHref } from '#common/texts/references.ts';
import { resolveAddress } from '#storybook/src/lib/backend-address.ts';

/** The address as it may be opened; nothing for one that may not. */
export function urlTransform(url: string): string | undefined {
  if (channelLink(url) || referenceFromHref(url)) return url;
  if (ownUpload(url)) return resolveAddress(url)?.href;
  return /^https?:/i.test(url) && URL.canParse(url) ? url : undefined;
}

/** Whether a picture was uploaded to our own backend: no other is ever loaded. */
export function ownUpload(src: string): boolean {
  const address = resolveAddress(src);
  const uploads = resolveAddress('/api/uploads/');
  return Boolean(address && uploads && address.href.startsWith(uploads.href));
}

/** Leaves only the words of links that lead nowhere safe, and a link in place of outside pictures. */
export function keepOpenable(): TreeStep {
  return (tree) => walk(tree, false);
}

function walk(parent: MarkdownElement, inLink: boolean) {
  for (const child of parent.children) {
    if (typeof child === 'string') continue;
    if (child.tag === 'a') checkLink(child);
    else if (child.tag === 'img') checkPicture(child, inLink);
    walk(child, inLink || child.tag === 'a');
  }
}

function checkLink(link: MarkdownElement) {
  const href = urlTransform(`${link.props.href}`);
  if (!href) Object.assign(link, element('', {}, [...link.children, ...told(link)]));
  else link.props.href = href;
  // A reference shows its name alone, whatever marks that name happens to hold.
  if (referenceFromHref(href)) link.children = [wordsOf(link)];
}

/** Nothing opens a mail address here, and whoever wants to write needs it. */
function told(link: MarkdownElement): string[] {
  const [, address = ''] = /^(?:mailto|tel):([^?]+)/i.exec(`${link.props.href}`) ?? [];
  return address && !wordsOf(link).includes(address) ? [` (${address})`] : [];
}

function checkPicture(picture: MarkdownElement, inLink: boolean) {
  const src = `${picture.props.src}`;
  const address = urlTransform(src);
  if (address && ownUpload(src)) {
    Object.assign(picture.props, { src: address, decoding: 'async' });
    return;
  }
  const words = [`${picture.props.alt || src}`];
  // A link within a link is none.
  const link = address && !inLink ? element('a', { href: address }, words) : element('', {}, words);
  Object.assign(picture, link);
}
