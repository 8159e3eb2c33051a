/**
 * The few style rules that behaviour needs, and inline styles that can be taken back.
 *
 * Rules are written once for each document. They all lie in the cascade layer `weftkit`, so that a
 * page which names that layer first overrides every one of them.
 */
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';

type Written = { readonly sheet: CSSStyleSheet; css: string };

const LAYER = 'weftkit';
const nonces = new WeakMap<Document, string | undefined>();
const hiding = new WeakSet<Document>();
const queued: (() => void)[] = [];

/** Sets one inline property. What it gives back restores the old value, unless somebody else wrote. */
export function setStyle(element: HTMLElement, name: string, value: string) {
  const { style } = element;
  const old = { value: style.getPropertyValue(name), priority: style.getPropertyPriority(name) };
  style.setProperty(name, value);
  const written = style.getPropertyValue(name);
  let restored = false;
  return () => {
    if (restored || style.getPropertyValue(name) !== written) return;
    restored = true;
    if (old.value) style.setProperty(name, old.value, old.priority);
    else style.removeProperty(name);
  };
}

/** What the page's security policy asks of style elements; nothing where it asks for none. */
export function pageNonce(doc: Document): string | undefined {
  if (!nonces.has(doc)) {
    const meta = doc.head?.querySelector<HTMLMetaElement>('meta[property="csp-nonce"]');
    const around = doc.defaultView?.frameElement?.ownerDocument;
    nonces.set(doc, meta ? meta.nonce : around && pageNonce(around));
  }
  return nonces.get(doc);
}

/** Writes the rules `css`, or replaces what was written under the same id. */
export function writeStyle(doc: Document, id: string, css: string) {
  if (!doc.head) return;
  const text = `@layer ${LAYER} { ${css} }`;
  const nonce = pageNonce(doc);
  const Sheet = doc.defaultView?.CSSStyleSheet;
  if (nonce === undefined && Sheet && 'adoptedStyleSheets' in doc) adopt(doc, id, text, Sheet);
  else writeElement(doc, id, text, nonce);
}

/** Hides what carries `hidden`, whatever `display` the page's own styles give it. */
export function enforceHidden(doc: Document) {
  if (hiding.has(doc)) return;
  hiding.add(doc);
  const hidden = ':where([data-slot][hidden]:not([hidden="until-found"]))';
  writeStyle(doc, 'weftkit-hidden', `${hidden} { display: none !important }`);
}

/** Registers custom properties that end at the element they're written on. */
export function registerUninherited(names: readonly string[]) {
  for (const name of names) {
    try {
      CSS.registerProperty({ name, syntax: '*', inherits: false });
    } catch {
      // Registered before, or unknown to the web view: then it inherits, which only costs time.
    }
  }
}

/** Does at once what the first picture needs, and later what only the next step needs. */
export function ahead(work: () => void) {
  if (typeof window === 'undefined') return;
  if (!performance.getEntriesByType('paint').length) {
    work();
    return;
  }
  if (queued.push(work) > 1) return;
  const run = () => {
    for (const next of queued.splice(0)) next();
  };
  if (typeof requestIdleCallback === 'function') requestIdleCallback(run);
  else setTimeout(run);
}

/** Runs `work` when the next picture has been shown. Gives the cancel. */
export function afterPaint(work: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(work);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}

function adopt(doc: Document, id: string, css: string, Sheet: typeof CSSStyleSheet) {
  const documents = pageWide(
    'weftkit.styles@1',
    () => new WeakMap<Document, Map<string, Written>>(),
  );
  const sheets = documents.get(doc) ?? new Map<string, Written>();
  documents.set(doc, sheets);
  const written = sheets.get(id) ?? { sheet: new Sheet(), css: '' };
  sheets.set(id, written);
  if (written.css !== css) {
    written.css = css;
    written.sheet.replaceSync(css);
  }
  if (!doc.adoptedStyleSheets.includes(written.sheet)) doc.adoptedStyleSheets.push(written.sheet);
}

function writeElement(doc: Document, id: string, css: string, nonce: string | undefined) {
  const existing = doc.getElementById(id);
  if (existing) {
    if (existing.textContent !== css) existing.textContent = css;
    return;
  }
  const style = doc.createElement('style');
  style.id = id;
  if (nonce) style.nonce = nonce;
  style.textContent = css;
  const last = [...doc.head.querySelectorAll('style[id^="weftkit-"]')].at(-1);
  if (last) last.after(style);
  else doc.head.prepend(style);
}
