/** One question, check, update or pull request of a project, with what belongs to it. */
import { ChevronLeft, CircleHelp, GitPullRequest, MessagesSquare } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Project, ProjectBot, ProjectRecord } from '#backend/records/project.ts';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { Evidence } from '#storybook/src/components/app/project/project-evidence.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';

/**
 * Kinds without an entry, goals among them, fall back to 'Ticket' in the header. A new kind of
 * record would also be labelled a ticket until it gets an entry here.
 */
const KINDS: Partial<Record<ProjectRecord['kind'], string>> = {
  pull_request: 'Pull request',
  decision: 'Question',
  validation: 'Check',
  outcome: 'Update',
};

/**
 * Slots that the caller fills, so this file needs to know neither how an answer is sent nor where
 * further details of a pull request come from.
 */
type Parts = {
  /** The form that answers a question, for those who may. */
  readonly answerTo: (question: ProjectRecord) => ReactNode;
  /** What is known of a pull request beyond what bots report. */
  readonly evidenceOf: (pull: ProjectRecord) => ReactNode;
  readonly onSelect: (recordId: string) => void;
  readonly onOpenChat: (bot: ProjectBot) => void;
};

type ProjectRecordDetailProps = Parts & {
  /**
   * Only these four fields are needed. The records and team drive all lookups, while the two flags
   * are used by Question to decide whether an answer can be given.
   */
  readonly project: Pick<Project, 'records' | 'team' | 'initialized' | 'canEdit'>;
  readonly recordId: string;
  /** The list that it was opened from. */
  readonly from: 'Overview' | 'Pull requests';
  readonly onBack: () => void;
};

/**
 * Takes the team first and returns a lookup, so the result can be passed down as nameOf. With a
 * bot of id 'b1' and name 'Ada', both 'b1' and 'Ada' give 'Ada'. A value that matches no bot comes
 * back unchanged, so a person's name or an unknown id is still shown.
 */
export const byIdOrName =
  (team: readonly ProjectBot[]) =>
  (value: string): string =>
    team.find(({ id, name }) => id === value || name === value)?.name ?? value;

/**
 * Takes an id instead of a record and looks it up on each render, so the view follows changes in
 * project.records. The props are kept whole because they are spread into Question further down.
 */
export function ProjectRecordDetail(props: ProjectRecordDetailProps) {
  const { project, recordId, from, onBack, onSelect, onOpenChat, evidenceOf } = props;
  const { records, team } = project;
  const record = records.find(({ id }) => id === recordId);
  // The id can outlive its record, for instance when the list changes while the detail is open.
  // The rest of the function relies on this early return to have a record at hand.
  if (!record) {
    return (
      <EmptyPanel
        title={from === 'Pull requests' ? 'Pull request unavailable' : 'Record unavailable'}
        description="This record is no longer available in the current project."
      />
    );
  }
  const nameOf = byIdOrName(team);
  const { kind, key, title, status, owner, detail, goalId, by } = record;
  // The id of the ticket that ties records together: a goal is its own ticket, and any other kind
  // points to one through goalId. For goal 'g1' and a pull request with goalId 'g1', both give
  // 'g1' and so find the same group.
  const goal = kind === 'goal' ? record.id : goalId;
  // The check on goal comes first because a record without a ticket would otherwise match the
  // others that have none either. The record itself is left out, so a pull request doesn't list
  // itself among its related ones.
  const related = records.filter(
    (other) => goal && other.goalId === goal && other.id !== record.id,
  );
  // Filled for each kind of record, so a check or pull request also shows the questions of its
  // ticket. An opened question is not repeated here, since related leaves it out.
  const questions = related.filter((each) => each.kind === 'decision');
  // Uses goalId and not goal, so that a goal isn't offered a button to itself through its own id.
  // When goalId matches no record, the result is undefined and the button is not drawn.
  const ticket = records.find(({ id }) => id === goalId);
  // Compares ids only, unlike nameOf, which also accepts names. Bots without a threadUrl are
  // dropped, as there is no chat to open. Filtering the team means that a bot which is both owner
  // and author appears once.
  const bots = team.filter(({ id, threadUrl }) => threadUrl && (id === owner || id === by));
  // Built once and placed in one of two spots. A pull request shows it in a section of its own
  // below evidenceOf, marked as the reported status, and other kinds show it in the header.
  const standing = (
    <p className="wrap-anywhere flex max-w-full flex-wrap items-center gap-2 text-muted-foreground text-note">
      {kind === 'pull_request' && 'Reported status'}
      <Badge variant="outline" className="shrink">
        {projectStatus(status)}
      </Badge>
      {owner !== undefined && nameOf(owner)}
    </p>
  );
  return (
    <article className="mx-auto grid w-full max-w-170 grid-cols-1 justify-items-start gap-4 px-4 pt-1 pb-8">
      <Button variant="ghost" size="sm" onClick={onBack} className="-ms-2.5 text-muted-foreground">
        <ChevronLeft aria-hidden="true" className="rtl:rotate-180" />
        Back to {from}
      </Button>
      <header className="grid max-w-full grid-cols-1 gap-1.5">
        <p className="wrap-anywhere text-muted-foreground text-note">
          {KINDS[kind] ?? 'Ticket'} · {key}
        </p>
        <h2 dir="auto" className="wrap-anywhere text-balance font-semibold text-heading">
          {title}
        </h2>
        {kind !== 'pull_request' && standing}
      </header>
      {kind === 'pull_request' && (
        <>
          {evidenceOf(record)}
          <Section title="Reported in this project">{standing}</Section>
        </>
      )}
      {kind === 'decision' ? (
        <Question {...props} question={record} nameOf={nameOf} />
      ) : (
        detail && (
          <p dir="auto" className="wrap-anywhere whitespace-pre-wrap">
            {detail}
          </p>
        )
      )}
      {questions.map((question) => (
        <Question key={question.id} {...props} question={question} nameOf={nameOf} titled />
      ))}
      <Evidence record={record} nameOf={nameOf} />
      {ticket && (
        <Button variant="outline" size="sm" onClick={() => onSelect(ticket.id)}>
          <span className="truncate">Open ticket: {ticket.title}</span>
        </Button>
      )}
      <RecordEvidence related={related} nameOf={nameOf} onSelect={onSelect} />
      {bots.map((bot) => (
        <p key={bot.id} className="flex max-w-full items-center gap-1">
          <bdi className="truncate">{bot.name}</bdi>
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={`Open ${bot.name} chat`}
            title="Open chat"
            onClick={() => onOpenChat(bot)}
          >
            <MessagesSquare />
          </Button>
        </p>
      ))}
    </article>
  );
}

type RecordEvidenceProps = {
  /** What belongs to the same ticket. */
  readonly related: readonly ProjectRecord[];
  /**
   * Passed on to Evidence for each check; the pull request rows don't use it.
   */
  readonly nameOf: (id: string) => string;
  readonly onSelect: (recordId: string) => void;
};

/** The checks and pull requests of a ticket. */
export function RecordEvidence({ related, nameOf, onSelect }: RecordEvidenceProps) {
  // Keeps the order of related. Kinds that are not asked for below, such as questions and updates,
  // are passed over, so a caller may hand in the whole group unfiltered. An empty result leaves
  // out the section together with its title.
  const ofKind = (wanted: ProjectRecord['kind']) => related.filter((each) => each.kind === wanted);
  return (
    <>
      {ofKind('validation').length > 0 && (
        <Section title="Checks">
          {ofKind('validation').map((check) => (
            <div key={check.id} className="grid min-w-0 grid-cols-1 gap-1">
              <p className="wrap-anywhere flex flex-wrap items-center gap-2 font-medium">
                {check.title}
                <Badge
                  variant={check.status === 'failed' ? 'destructive' : 'outline'}
                  className="shrink"
                >
                  {projectStatus(check.status)}
                </Badge>
              </p>
              {check.detail && <p className="wrap-anywhere whitespace-pre-wrap">{check.detail}</p>}
              <Evidence record={check} nameOf={nameOf} />
            </div>
          ))}
        </Section>
      )}
      {ofKind('pull_request').length > 0 && (
        <Section title="Pull requests">
          {ofKind('pull_request').map((pull) => (
            <p key={pull.id} className="flex min-w-0 items-center gap-2">
              <Button
                variant="link"
                onClick={() => onSelect(pull.id)}
                className="min-w-0 shrink px-0"
              >
                <GitPullRequest aria-hidden="true" />
                <span className="truncate">{pull.title}</span>
              </Button>
              <Badge variant="outline" className="shrink">
                {projectStatus(pull.status)}
              </Badge>
            </p>
          ))}
        </Section>
      )}
    </>
  );
}

type SectionProps = {
  readonly title: string;
  readonly description?: string;
  readonly children: ReactNode;
};

/**
 * Takes the full width and draws its own line on top, so sections can be stacked without
 * separators between them.
 */
export const Section = ({ title, description, children }: SectionProps) => (
  <section className="grid w-full grid-cols-1 gap-3 border-t pt-4">
    <div>
      <h3 className="font-semibold text-read">{title}</h3>
      {description && <p className="text-muted-foreground text-note">{description}</p>}
    </div>
    {children}
  </section>
);

/**
 * Asks for less of the project than the detail view holds, so that view can spread its own props
 * into it, and other callers need only the two flags.
 */
type QuestionProps = Pick<Parts, 'answerTo'> & {
  project: Pick<Project, 'initialized' | 'canEdit'>;
  question: ProjectRecord;
  nameOf: (id: string) => string;
  titled?: boolean;
};

/**
 * A question that is not pending shows just its text and responses. A pending one gets the form
 * only if the project is initialized and editable. If it is neither, the hint to enable the
 * project wins, because initialized decides which of the two messages appears.
 */
export function Question({ project, answerTo, question, nameOf, titled }: QuestionProps) {
  // The title is drawn only with titled set: the question that is itself the open record already
  // has its title in the header, while questions listed under another record need theirs.
  const { title, detail, responses, status } = question;
  return (
    <section
      aria-label="Question"
      className="grid w-full grid-cols-1 gap-2.5 rounded-xl bg-card px-4 py-3.5 inset-ring inset-ring-about-you-line"
    >
      {titled && (
        <h3 className="wrap-anywhere flex items-center gap-2 font-semibold text-read">
          <CircleHelp aria-hidden="true" className="text-warning" />
          {title}
        </h3>
      )}
      {detail && (
        <p dir="auto" className="wrap-anywhere whitespace-pre-wrap">
          {detail}
        </p>
      )}
      {responses.map(({ by, by_name, text, at }) => (
        <p key={`${by} ${at}`} dir="auto" className="wrap-anywhere">
          <b className="font-medium">{by_name ?? nameOf(by)}:</b> {text}
        </p>
      ))}
      {status === 'pending' &&
        (project.initialized && project.canEdit ? (
          answerTo(question)
        ) : (
          <p className="text-muted-foreground text-note">
            {project.initialized
              ? 'You can’t answer right now.'
              : 'Enable this project to answer questions.'}
          </p>
        ))}
    </section>
  );
}
