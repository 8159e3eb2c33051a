/** Puts an example of the page of widgets before a test that holds for every widget. */
import type { ComponentType } from 'react';
import '#storybook/src/styles.css';
import { MotionOnWish } from '#storybook/src/components/app/motion-on-wish.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

// A form that nobody handles would take the page away.
document.addEventListener('submit', (event) => event.preventDefault());

export const showExample = (Example: ComponentType) =>
  mount(
    <main className="w-96 bg-background px-4 text-foreground">
      <MotionOnWish>
        <Example />
      </MotionOnWish>
    </main>,
  );
