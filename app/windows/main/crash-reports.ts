import { rpc } from '#app/runtime/client.ts';
import { onPerson } from '#src/telemetry.ts';

/** Reports the page's crashes where the shell reports its own. */
export async function startCrashReports() {
  let personId: string | undefined;
  onPerson((id) => {
    personId = id;
  });
  const answer = await rpc.shell.crashReports();
  if (!answer.ok || !answer.value) return;

  const { init, setUser } = await import('@sentry/browser');
  init(answer.value);
  const name = (id: string | undefined) => setUser(id ? { id } : null);
  name(personId);
  onPerson(name);
}
