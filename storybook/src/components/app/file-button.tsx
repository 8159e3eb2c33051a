/*
 * Shows a button that clicks a hidden file input and hands the chosen files on as an array.
 */
import { useRef } from 'react';
import { Button, type ButtonProps } from '#storybook/src/components/ui/button.tsx';

/**
 * `onClick` is left out because the button's click is taken by the chooser.
 */
type FileButtonProps = Omit<ButtonProps, 'onClick'> & {
  readonly accept?: string | undefined;
  readonly multiple?: boolean | undefined;
  readonly onFiles: (files: File[]) => void;
};

/** Opens the system's file chooser. */
export function FileButton({ accept, multiple, onFiles, ...props }: FileButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button
        {...props}
        onClick={() => {
          chooser.current?.click();
        }}
      />
      <input
        ref={chooser}
        type="file"
        hidden
        accept={accept}
        multiple={multiple}
        onChange={({ currentTarget }) => {
          // Copied first, since emptying the input's value also empties its `FileList`. An empty
          // choice is not reported.
          const files = [...(currentTarget.files ?? [])];
          // So that the same file can be chosen again.
          currentTarget.value = '';
          if (files.length) onFiles(files);
        }}
      />
    </>
  );
}
