/** The page where somebody chooses which repositories a server reaches. */
import { connect, mayConnect, mayUse } from '#backend/local/github/connection.ts';
import { gitProblem } from '#backend/local/github/run-git.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { type Answer, escapeHtml, readForm } from '#backend/local/web/answer.ts';
import { page } from '#backend/local/web/page.ts';
import type { Route } from '#backend/local/web/route.ts';
import type { ListedRepository } from '#backend/records/github.ts';
import { canonicalRepo } from '#common/github-links.ts';

const KIND = 'github:';
const PATH = '/github/connect/';
/**
 * It limits the list on the last page, not the access: with 25 repositories, 20 are shown with
 * their command and all 25 are reached.
 */
const MOST_SHOWN = 20;

/** The address works once, for whom it was made, and for that server. */
export function connectPage({ codes, address, me }: Call, serverId: string): string {
  // askingBy splits the two ids at the colon again, so neither of them may contain one.
  return `${address()}${PATH}${codes.makeTicket(`${KIND}${me._id}:${serverId}`)}`;
}

export const connectRoutes: Route[] = [
  {
    method: 'GET',
    path: PATH,
    async run({ backend, rest }) {
      const asking = askingBy(backend, rest);
      if (!asking) return over();
      // Showing the page doesn't end the ticket, so the same address still works once git is
      // there.
      const problem = await gitProblem();
      if (problem) {
        const text = `${problem} Install it, then open this page again.`;
        return page('Git is missing', `<p>${text}</p>`, 503);
      }
      return form(asking);
    },
  },
  {
    method: 'POST',
    path: PATH,
    async run({ backend, request, rest }) {
      // The form is awaited first, so that the ticket and the person's rights are judged after the
      // wait and not before it.
      const fields = await readForm(request);
      const asking = askingBy(backend, rest);
      if (!asking) return over();
      try {
        // Without `await` here, a refusal would get past the `catch` below and the form wouldn't
        // come back.
        return await choose(asking, fields, rest);
      } catch (failure) {
        if (!(failure instanceof Refusal)) throw failure;
        // The form is drawn from what is stored, so what was typed or ticked before the refusal
        // has to be entered again.
        return form(asking, failure.message);
      }
    },
  },
];

type Asking = { call: Call; serverId: string; server: string };

function askingBy(backend: Backend, ticket: string): Asking | undefined {
  const [personId = '', serverId = ''] = backend.codes.readTicket(KIND, ticket)?.split(':') ?? [];
  const me = backend.tables.accounts.get(personId);
  const server = backend.tables.servers.get(serverId);
  // The ticket alone isn't enough. The person and the server must still be there, and the right to
  // connect is asked anew each time, so somebody who has lost it since gets the page that says
  // it's over.
  if (!me || !server || !mayConnect({ ...backend, me }, server)) return;
  return { call: { ...backend, me }, serverId, server: server.name };
}

const over = () =>
  page('This page doesn’t work any more', '<p>Connect GitHub again in Plenora.</p>', 404);

async function choose(asking: Asking, fields: URLSearchParams, ticket: string): Promise<Answer> {
  const { call, serverId } = asking;
  const { repositories, records, codes } = call;
  const typed = (fields.get('organization') ?? '').trim();
  // An exact match goes first, so where `Acme` and `acme` both exist, each can still be picked. If
  // just `Acme` exists, typing `acme` leads to it instead of making a second one.
  const known = await repositories.organizations();
  // One that is there may be typed in other capitals.
  const organization = known.includes(typed)
    ? typed
    : (known.find((name) => isCalled(name, typed)) ?? typed);
  // Somebody who types `ferry.git` means `ferry`.
  const name = (fields.get('repository') ?? '').trim().replace(/\.git$/i, '');
  const picked = fields.getAll('chosen');
  // The rule is about full names, so `/x` fills in a repository while the organization is checked
  // alone.
  requireName(`${organization}/x`, 'an organization');
  if (name) requireName(`${organization}/${name}`, 'a repository');
  // This comes before the repository is created, so a refused person leaves nothing behind in
  // somebody else's organization.
  requireFree(call, organization);
  // A name that is already there is no mistake: that repository is simply counted among the chosen
  // ones.
  if (name && !(await repositories.find(`${organization}/${name}`))) {
    await repositories.create(organization, name);
  }
  const there = await repositories.list(organization);
  // The boxes show repositories of several organizations, but `there` holds those of the one that
  // was typed, so ticks elsewhere have no effect. The new repository counts as picked without a
  // tick.
  const isPicked = ({ full_name }: ListedRepository) =>
    picked.includes(full_name) || isCalled(full_name, `${organization}/${name}`);
  const chosen = there.filter(isPicked).map(({ full_name }) => full_name);
  // Anything but `chosen` means the whole organization, even a form without that field. Ticked
  // boxes then don't limit anything.
  const all = fields.get('reach') !== 'chosen';
  if (!all && !chosen.length) {
    throw new Refusal(400, 'NONE', `Choose at least one repository of ${organization}.`);
  }
  // It may be used up by now, or somebody else's organization.
  if (!askingBy(call, ticket)) return over();
  // Nothing is awaited between this second check and `connect`, so nobody can take the
  // organization in between.
  records.together(() => {
    requireFree(call, organization);
    connect(call, serverId, { organization, ...(!all && { chosen }) });
  });
  // The ticket ends after the connection is stored, so a refusal further up leaves it good for
  // another try.
  codes.endTicket(ticket);
  return done(asking, all ? there : there.filter(isPicked));
}

const isCalled = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** It becomes the name of a folder, and part of what people type in a terminal. */
function requireName(fullName: string, what: string) {
  // The second test looks at the start of both parts: `acme/-x` could be read as an option in a
  // command, and `acme/..` would lead out of the folder.
  if (canonicalRepo(fullName) && !/(^|\/)[-.]/.test(fullName)) return;
  throw new Refusal(
    400,
    'BAD_NAME',
    `That can’t be the name of ${what}. It takes letters, digits, “-”, “_” and “.”, and begins with a letter or digit.`,
  );
}

function requireFree(call: Call, organization: string) {
  if (mayUse(call, organization)) return;
  throw new Refusal(403, 'TAKEN', `${organization} belongs to somebody else. Take another name.`);
}

async function form({ call, serverId, server }: Asking, problem = ''): Promise<Answer> {
  const { repositories, tables } = call;
  const usable = (await repositories.organizations()).filter((name) => mayUse(call, name));
  // `list` is handed over bare, so it gets the index as a second argument and no `this`, and must
  // do without both.
  const listed = (await Promise.all(usable.map(repositories.list))).flat();
  const held = tables.githubConnections.get(serverId);
  // What the server is connected to now goes first, then the first organization this person may
  // use. With neither, the field starts empty.
  const organization = held?.organization ?? usable[0] ?? '';
  const options = usable.map((name) => `<option value="${escapeHtml(name)}">`).join('');
  const boxes = listed.map(({ full_name }) => {
    // `connect` stores the chosen names in small letters, so the listed name has to be lowered
    // before it is compared.
    const checked = held?.chosen?.includes(full_name.toLowerCase()) ? ' checked' : '';
    const name = escapeHtml(full_name);
    return `<label><input type="checkbox" name="chosen" value="${name}"${checked}> ${name}</label>`;
  });
  // `value` and `words` go into the page unescaped, so they must stay fixed texts of this module.
  const reach = (value: string, words: string, isOn: boolean) =>
    `<label><input type="radio" name="reach" value="${value}"${isOn ? ' checked' : ''}> ${words}</label>`;
  return page(
    'Connect repositories',
    `<p>This backend runs on your own machine and doesn’t ask GitHub. Bare git repositories stand in for it. Choose what <b>${escapeHtml(server)}</b> may reach.</p>
    ${problem && `<p role="alert"><b>${escapeHtml(problem)}</b></p>`}
    <form method="post">
      <label>Organization <input name="organization" list="organizations" required maxlength="100" value="${escapeHtml(organization)}"></label>
      <datalist id="organizations">${options}</datalist>
      <label>New repository (optional) <input name="repository" maxlength="100"></label>
      <fieldset><legend>Access</legend>
        ${reach('all', 'All repositories of the organization', !held?.chosen)}
        ${reach('chosen', 'Only these, and the new one', !!held?.chosen)}
        ${boxes.join('')}
      </fieldset>
      <button>Connect</button>
    </form>`,
    problem ? 400 : 200,
  );
}

/** Leads back into the app, and tells how the repositories are filled. */
async function done({ call, server }: Asking, reached: ListedRepository[]): Promise<Answer> {
  // The page goes there at once by itself. The link in the text is for browsers that don't follow.
  const link = 'plenora://github-connected';
  const lines = await Promise.all(
    reached.slice(0, MOST_SHOWN).map(async ({ full_name }) => {
      // `HEAD:main` fills the main branch whatever the local one is called, and the quotes hold a
      // path with spaces together.
      const command = `git push "${await call.repositories.find(full_name)}" HEAD:main`;
      return `<li>${escapeHtml(full_name)}<br><code>${escapeHtml(command)}</code></li>`;
    }),
  );
  return page(
    'Connected',
    `<meta http-equiv="refresh" content="0;url=${link}"><p>${escapeHtml(server)} reaches these repositories now. <a href="${link}">Open Plenora</a></p>
    <p>Fill them from a terminal, in a folder of yours:</p><ul>${lines.join('')}</ul>`,
  );
}
