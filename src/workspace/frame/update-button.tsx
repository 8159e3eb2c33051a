import { useWindowChrome } from '#storybook/src/components/app/frame/window-chrome.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';

/** Shows where the client draws the window's own controls, and a version is ready. */
export function UpdateButton() {
  const { update, onUpdate } = useWindowChrome() ?? {};
  if (!update) return null;
  return (
    <Button
      size="sm"
      aria-label={`Restart to update to Plenora ${update}`}
      onClick={onUpdate}
      className="mx-1 mb-1"
    >
      Restart to update
    </Button>
  );
}
