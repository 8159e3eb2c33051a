/*
 * Draws a one-line form that keeps no text of its own: typing goes out through onChange, and Enter
 * or the button calls onSend.
 */
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';

type DecisionAnswerProps = {
  /** What the field and its button are called. */
  readonly label: string;
  readonly placeholder?: string;
  /**
   * Blank text disables the button, which also stops Enter from submitting.
   */
  readonly value: string;
  readonly onChange: (value: string) => void;
  readonly pending: boolean;
  readonly onSend: () => void;
};

/** An answer in one's own words. */
export const DecisionAnswer = ({
  label,
  placeholder = 'Type your answer…',
  value,
  onChange,
  pending,
  onSend,
}: DecisionAnswerProps) => (
  <form
    data-agent-hidden=""
    onSubmit={(submit) => {
      // Otherwise the browser would submit the form and reload the page.
      submit.preventDefault();
      // Passes no argument, since callers hand in functions that would take one as the answer.
      onSend();
    }}
    className="flex min-w-0 gap-2"
  >
    <Input
      aria-label={label}
      placeholder={placeholder}
      maxLength={8_000}
      dir="auto"
      autoComplete="off"
      value={value}
      disabled={pending}
      onValueChange={onChange}
      className="min-w-0 flex-1"
    />
    <Button type="submit" aria-label={label} disabled={pending || !value.trim()}>
      {pending ? 'Sending…' : 'Answer'}
    </Button>
  </form>
);
