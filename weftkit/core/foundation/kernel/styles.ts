/**
 * The few style rules that behaviour needs, and inline styles that can be taken back.
 *
 * Rules are written once for each document or shadow root. They all lie in the cascade layer `weftkit`, so
 * that a page which names that layer first overrides every one of them.
 */
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';

type Written = { readonly sheet: CSSStyleSheet; css: string };
/** How far a rule reaches. */
type Scope = Document | ShadowRoot;

const LAYER = 'weftkit';
// Nothing of it is drawn, so nothing is clipped.
const FORM_ONLY = {
  position: 'absolute',
  width: '1px',
  height: '1px',
  margin: '-1px',
  padding: 0,
  border: 0,
  opacity: 0,
  'pointer-events': 'none',
};
const nonces = new WeakMap<Document, string | undefined>();
const hiding = new WeakSet<Scope>();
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

/** Where rules for an element have to stand. */
export function styleScopeOf(element: Element): Scope {
  const root = element.getRootNode();
  return root instanceof ShadowRoot ? root : element.ownerDocument;
}

/** Writes the rules, or replaces what was written under the same id. */
export function writeStyle(scope: Scope, id: string, rules: string) {
  const doc = scope.ownerDocument ?? (scope as Document);
  if (!doc.head) return;
  const text = `@layer ${LAYER} { ${rules} }`;
  const nonce = pageNonce(doc);
  const Sheet = doc.defaultView?.CSSStyleSheet;
  if (nonce === undefined && Sheet && 'adoptedStyleSheets' in doc) adopt(scope, id, text, Sheet);
  else writeElement(scope, id, text, nonce);
}

/**
 * A rule that holds as an inline style would, whatever the page says. One for all elements costs a long
 * form much less than a style for each.
 */
export const firmRule = (selector: string, declarations: Parameters<typeof css>[0]) =>
  `${selector} { ${css(declarations).replaceAll(';', ' !important;')} !important }`;

/** Hides what carries `hidden`, whatever `display` the page's own styles give it, and what only forms see. */
export function enforceHidden(scope: Scope) {
  if (hiding.has(scope)) return;
  hiding.add(scope);
  const hidden = ':where([data-slot][hidden]:not([hidden="until-found"]))';
  writeStyle(
    scope,
    'weftkit-hidden',
    firmRule(hidden, { display: 'none' }) + firmRule('[data-form-only]', FORM_ONLY),
  );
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
  whenIdle(() => {
    for (const next of queued.splice(0)) next();
  });
}

/** Does what can wait until the page has nothing else to do. */
export function whenIdle(work: () => void) {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(work);
  else setTimeout(work);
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

function adopt(scope: Scope, id: string, text: string, Sheet: typeof CSSStyleSheet) {
  const scopes = pageWide('weftkit.styles@1', () => new WeakMap<Scope, Map<string, Written>>());
  const sheets = scopes.get(scope) ?? new Map<string, Written>();
  scopes.set(scope, sheets);
  const written = sheets.get(id) ?? { sheet: new Sheet(), css: '' };
  sheets.set(id, written);
  if (written.css !== text) {
    written.css = text;
    written.sheet.replaceSync(text);
  }
  if (!scope.adoptedStyleSheets.includes(written.sheet))
    scope.adoptedStyleSheets.push(written.sheet);
}

function writeElement(scope: Scope, id: string, text: string, nonce: string | undefined) {
  const existing = scope.getElementById(id);
  if (existing) {
    if (existing.textContent !== text) existing.textContent = text;
    return;
  }
  const place = 'head' in scope ? scope.head : scope;
  const style = document.createElement('style');
  style.id = id;
  if (nonce) style.nonce = nonce;
  style.textContent = text;
  const last = [...place.querySelectorAll('style[id^="weftkit-"]')].at(-1);
  if (last) last.after(style);
  else place.prepend(style);
}
