/*
 * Shows a project's instructions, folded to a few lines when they are long, or an invitation to
 * write them when there are none. Nothing is edited here: both the edit and the write button only
 * call `onOpenSettings`, and without it neither is shown.
 */
import { ScrollText } from 'lucide-react';
import { useState } from 'react';
import { ProjectEmpty } from '#storybook/src/components/app/project/project-empty.tsx';
import { ProjectSection } from '#storybook/src/components/app/project/project-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

const LONG = 320;
/**
 * The same number as in `line-clamp-5` below, so change both together. If this were larger, six
 * short lines would stay unfolded; if smaller, the button could appear with nothing hidden.
 */
const MANY_LINES = 5;
const PLACE = 'Open in Project settings';

type ProjectInstructionsProps = {
  readonly instructions: string;
  /** Opens the settings, where they are written. */
  readonly onOpenSettings?: (() => void) | undefined;
};

export function ProjectInstructions({ instructions, onOpenSettings }: ProjectInstructionsProps) {
  // Instructions of only white space become empty and get the invitation.
  const text = instructions.trim();
  const [isWhole, setWhole] = useState(false);
  // Judged from the text, not from its rendered height. Six lines of ten characters make 65 with
  // their line breaks, far below 320, but six is more than five, so they fold. Exactly 320
  // characters on five lines don't.
  const isLong = text.length > LONG || text.split('\n').length > MANY_LINES;
  return (
    <ProjectSection
      prominent
      icon={<ScrollText />}
      label="Instructions"
      description="Guidance that bots follow in this project."
      action={
        text &&
        onOpenSettings && (
          <Button
            variant="ghost"
            size="sm"
            aria-label="Edit instructions"
            title={PLACE}
            onClick={onOpenSettings}
            className="max-w-1/3"
          >
            Edit
          </Button>
        )
      }
    >
      {text ? (
        <div className="flex flex-col items-start gap-1 ps-13 pe-4 pb-2.5">
          <p
            dir="auto"
            className={cn(
              'wrap-anywhere whitespace-pre-wrap text-body',
              isLong && !isWhole && 'line-clamp-5',
            )}
          >
            {text}
          </p>
          {isLong && (
            <Button
              variant="link"
              size="sm"
              aria-expanded={isWhole}
              aria-label={`Show ${isWhole ? 'less of' : 'all'} the instructions`}
              onClick={() => setWhole(!isWhole)}
              className="px-0"
            >
              Show {isWhole ? 'less' : 'all'}
            </Button>
          )}
        </div>
      ) : (
        <ProjectEmpty
          title="No instructions yet"
          description="Say how this project works: the stack, the tone, what to ask before doing."
          action={
            onOpenSettings && (
              <Button variant="outline" size="sm" title={PLACE} onClick={onOpenSettings}>
                Write instructions
              </Button>
            )
          }
          className="mx-1 mb-1"
        />
      )}
    </ProjectSection>
  );
}
