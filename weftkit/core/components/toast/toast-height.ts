/**
 * How high a toast would be by itself. Styles stack toasts by these heights, and may give each toast
 * another one meanwhile.
 */

/**
 * Reports the height in pixels now and whenever it may have changed, while `wanted` holds; nothing for
 * an element that isn't displayed.
 */
export function watchHeight(
  element: HTMLElement,
  wanted: () => boolean,
  report: (height: number | undefined) => void,
) {
  let watching = true;
  let waiting = false;
  let frame = '';

  const measure = () => {
    if (!watching || waiting || !wanted() || !element.isConnected) return;
    const transitions = element.getAnimations().filter(changesHeight);
    if (!transitions.length) {
      const height = naturalHeight(element);
      report(Number.isNaN(height) ? undefined : height);
      return;
    }
    waiting = true;
    Promise.allSettled(transitions.map(({ finished }) => finished)).then(() => {
      waiting = false;
      measure();
    });
  };

  const sizes = new ResizeObserver((entries) => {
    const own = entries.find(({ target }) => target === element);
    const before = frame;
    if (own) frame = frameOf(own);
    if (frame !== before || entries.length > (own ? 1 : 0)) measure();
  });
  const observeSizes = () => {
    sizes.disconnect();
    sizes.observe(element);
    for (const child of element.children) sizes.observe(child, { box: 'border-box' });
  };
  const changes = new MutationObserver((records) => {
    const counting = records.filter(
      ({ type, target }) => type !== 'attributes' || target === element,
    );
    if (!counting.length) return;
    if (counting.some(({ target }) => target === element)) observeSizes();
    measure();
  });

  measure();
  observeSizes();
  changes.observe(element, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['class'],
  });
  return () => {
    watching = false;
    sizes.disconnect();
    changes.disconnect();
  };
}

function naturalHeight(element: HTMLElement) {
  const { style } = element;
  const height = style.getPropertyValue('height');
  const priority = style.getPropertyPriority('height');
  style.setProperty('height', 'auto', 'important');
  const computed = getComputedStyle(element);
  const natural = heightIn(computed);
  style.setProperty('height', height, priority);
  // Read again, since the next change would otherwise start from the height measured here.
  heightIn(computed);
  return natural;
}

function heightIn(style: CSSStyleDeclaration) {
  const lengths = [style.height];
  if (style.boxSizing !== 'border-box') {
    lengths.push(style.paddingTop, style.paddingBottom);
    lengths.push(style.borderTopWidth, style.borderBottomWidth);
  }
  return lengths.reduce((sum, length) => sum + Number.parseFloat(length), 0);
}

/** All of an element's size but its own height, which the stack sets. */
function frameOf({ contentBoxSize: [content], borderBoxSize: [border] }: ResizeObserverEntry) {
  if (!content || !border) return '';
  const { inlineSize, blockSize } = border;
  return [inlineSize, content.inlineSize, blockSize - content.blockSize].join();
}

const changesHeight = (animation: Animation) =>
  animation instanceof CSSTransition && animation.transitionProperty === 'height';
