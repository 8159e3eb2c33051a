import { ChevronLeft } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';

type BackButtonProps = { readonly children: string; readonly onClick: () => void };

/** Leads from one entry back to its page. It has the focus first: what opened the entry is gone. */
export function BackButton({ children, onClick }: BackButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => button.current?.focus(), []);
  return (
    <Button
      ref={button}
      size="sm"
      variant="ghost"
      className="-ms-2.5 -mt-1.5 -mb-4 self-start text-muted-foreground"
      onClick={() => onClick()}
    >
      <ChevronLeft className="rtl:rotate-180" />
      {children}
    </Button>
  );
}
