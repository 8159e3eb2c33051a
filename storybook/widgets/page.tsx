/**
 * All widgets on one page. `?theme=dark` shows it in one theme, `?only=menu` what has that in its name.
 */
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import '#storybook/src/styles.css';
import { MotionOnWish } from '#storybook/src/components/app/motion-on-wish.tsx';
import { Toaster } from '#storybook/src/components/ui/toaster.tsx';
import { allExamples } from '#storybook/widgets/example.ts';

const settings = new URLSearchParams(location.search);
/**
 * Missing or empty, it leads to both themes side by side; otherwise only the given one is drawn.
 */
const theme = settings.get('theme');
/**
 * Lower case, because the names are lowered before comparing: "Menu" finds what "menu" finds.
 * Without the parameter it is empty, and every name includes that.
 */
const only = settings.get('only')?.toLowerCase() ?? '';

/** Whatever says nothing about its theme has to follow this alone. */
const Themed = ({ theme }: { theme: string }) => (
  <main
    style={{ colorScheme: theme }}
    className="grid flex-1 auto-rows-min grid-cols-[repeat(auto-fill,minmax(min(22rem,100%),1fr))] gap-x-10 gap-y-8 bg-background p-11 text-foreground"
  >
    {allExamples
      .filter(([name]) => name.toLowerCase().includes(only))
      .map(([name, Example]) => (
        <section key={name} aria-label={name} className="min-w-0 has-data-wide:col-span-full">
          <h2 className="mb-3.5 border-b pb-2 font-semibold text-note">{name}</h2>
          <Example />
        </section>
      ))}
  </main>
);

// Body and root are both flex boxes, so that the themes, growing alike, share the width and fill
// the height.
document.body.classList.add('flex', 'min-h-dvh');
const container = document.getElementById('root');
container?.classList.add('flex', 'flex-1', 'items-stretch');
if (container) {
  // The toaster stands outside the themes, so there is one for the page, however many themes are
  // drawn.
  createRoot(container).render(
    <StrictMode>
      <MotionOnWish>
        {(theme ? [theme] : ['light', 'dark']).map((shown) => (
          <Themed key={shown} theme={shown} />
        ))}
      </MotionOnWish>
      <Toaster />
    </StrictMode>,
  );
}
