/** Darkens the colour that a page gives the window around it, as a sheet darkens the page. */
import { roundTo } from '#weftkit/core/foundation/number/numbers.ts';

/** `alpha` is how much of it goes at most. */
export function dimThemeColor(doc: Document, alpha: number) {
  const metas = [...doc.querySelectorAll<HTMLMetaElement>('meta[name="theme-color"]')].map(
    (meta) => ({ meta, own: meta.content, base: channelsOf(doc, meta.content) }),
  );
  let last: number | undefined;
  return {
    write(dim: number) {
      const shade = roundTo(dim * alpha, 2);
      if (shade === last) return;
      last = shade;
      for (const { meta, own, base } of metas) {
        if (!base) continue;
        const channels = base.map((channel) => Math.round(channel * (1 - shade)));
        meta.content = shade ? `rgb(${channels.join(' ')})` : own;
      }
    },
    restore() {
      last = undefined;
      for (const { meta, own } of metas) meta.content = own;
    },
  };
}

/** Red, green and blue, as the browser reads the colour; nothing for other kinds of colours. */
function channelsOf(doc: Document, color: string): number[] | undefined {
  const probe = doc.createElement('span');
  probe.hidden = true;
  probe.style.color = color;
  doc.body.append(probe);
  const resolved = getComputedStyle(probe).color;
  probe.remove();
  const numbers = /^rgba?\(/.test(resolved) && probe.style.color ? resolved.match(/[\d.]+/g) : null;
  return numbers?.slice(0, 3).map(Number);
}
