/*
 * Shows small pieces without behaviour: badges, keys, alerts, a card and a separator. The markup
 * is fixed, and no state or handler is involved.
 */
import { CircleAlert, Info } from 'lucide-react';
import { Alert, AlertDescription, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Card } from '#storybook/src/components/ui/card.tsx';
import { Kbd, KbdGroup } from '#storybook/src/components/ui/kbd.tsx';
import { Separator } from '#storybook/src/components/ui/separator.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * The link badge gets its text inside the anchor given to `render`, where the others take it as
 * children. Its address is a bare fragment, so following it stays on the page. The icon of an
 * alert is a direct child beside title and description, with no wrapper, and the third alert
 * leaves it out to show the layout without one.
 */
export const examples: Examples = {
  'Badge and key': () => (
    <div className="flex flex-wrap items-center gap-2.5">
      <Badge>12 new</Badge>
      <Badge variant="secondary">Timber</Badge>
      <Badge variant="destructive">Overdue</Badge>
      <Badge variant="outline">Archived</Badge>
      <Badge variant="ghost">Beta</Badge>
      <Badge variant="link" render={<a href="#v2.4">v2.4</a>} />
      <KbdGroup>
        <Kbd>Ctrl</Kbd>
        <Kbd>K</Kbd>
      </KbdGroup>
    </div>
  ),

  'Alert and card': () => (
    <div className="grid grid-cols-1 gap-2.5">
      <Alert>
        <Info />
        <AlertTitle>Saturday is full</AlertTitle>
        <AlertDescription>The next free bench is on the 14th.</AlertDescription>
      </Alert>
      <Alert variant="destructive">
        <CircleAlert />
        <AlertTitle>Couldn't save</AlertTitle>
        <AlertDescription>Check your connection.</AlertDescription>
      </Alert>
      <Alert>
        <AlertTitle>Without an icon</AlertTitle>
        <AlertDescription>The text has all the room.</AlertDescription>
      </Alert>
      <Card>
        Free until noon.
        <Separator />
        The vice sticks.
      </Card>
    </div>
  ),
};
