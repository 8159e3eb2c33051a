import { buttonVariants } from '#storybook/src/components/ui/button.tsx';
import { styled } from '#storybook/src/lib/styled.tsx';
import { ToolbarButton as KitButton } from '#weftkit/bindings/toolbar.tsx';

export { Toolbar } from '#weftkit/bindings/toolbar.tsx';

/** Shows an icon. */
export const ToolbarButton = styled(
  KitButton,
  buttonVariants({ variant: 'ghost', size: 'icon-sm' }),
);
