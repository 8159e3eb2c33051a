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

  const { breadcrumbsIntegration, init, setUser } = await import('@sentry/browser');
  init({
    ...answer.value,
    integrations: (all) => [
      // The console hears what went wrong, perhaps in somebody's words.
      ...all.filter(({ name }) => !['Console', 'Breadcrumbs'].includes(name)),
      // A click would be told by the label of what was clicked, and names and messages are labels too.
      breadcrumbsIntegration({ dom: false }),
    ],
  });
  const name = (id: string | undefined) => setUser(id ? { id } : null);
  name(personId);
  onPerson(name);
}
