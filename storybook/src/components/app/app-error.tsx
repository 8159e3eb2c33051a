/**
 * Fills the height it is given with an apology and one button, announced as an alert. It uses
 * plain elements only and leaves to the caller what reloading means, through onReload.
 */
export function AppError({ onReload }: { onReload: () => void }) {
  return (
    <div
      role="alert"
      className="flex h-full flex-col items-center justify-center gap-5 px-6 text-center"
    >
      <div className="max-w-80 space-y-1.5">
        <h1 className="font-medium text-title">Something went wrong</h1>
        <p className="text-muted-foreground text-pretty">
          Plenora hit a problem showing this. Reloading usually fixes it, and your messages are
          safe.
        </p>
      </div>
      <button
        type="button"
        onClick={onReload}
        className="h-9 rounded-md bg-primary px-4 font-medium text-primary-foreground hover:bg-primary/90"
      >
        Reload
      </button>
    </div>
  );
}
