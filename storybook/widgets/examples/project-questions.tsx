/*
 * Shows the questions a project asks and the files it holds, with sample records in place of a
 * backend. A small factory makes the question records, which the card view steps through one at a
 * time and the band lists together. Both take their draft text from the same hook, each with a
 * state of its own. The file list keeps a name that can be changed, while opening, sending and
 * picking end in an empty callback.
 */
import { useState } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import { ContinueInProjectItems } from '#storybook/src/components/app/project/continue-in-project-items.tsx';
import { ProjectFileFolder } from '#storybook/src/components/app/project/files/project-file-folder.tsx';
import { ProjectFileRow } from '#storybook/src/components/app/project/files/project-file-row.tsx';
import { ProjectFilesAdding } from '#storybook/src/components/app/project/files/project-files-adding.tsx';
import { ProjectMade } from '#storybook/src/components/app/project/files/project-made.tsx';
import {
  DecisionCards,
  DecisionPosition,
} from '#storybook/src/components/app/project/questions/decision-cards.tsx';
import {
  ProjectThreadQuestions,
  Question,
} from '#storybook/src/components/app/project/questions/thread-questions.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const nothing = () => {};
/**
 * Months count from zero, so month 2 is March. A fixed UTC time keeps the records the same on each
 * run, whatever the clock says.
 */
const AT = Date.UTC(2026, 2, 10, 9);

/**
 * The given fields are spread last, so they win over the defaults. Overriding id leaves key as it
 * is.
 */
const question = (fields: Partial<ProjectRecord>): ProjectRecord => ({
  id: 'glue',
  key: 'glue',
  version: 1,
  kind: 'decision',
  title: 'Which glue holds outside?',
  detail: 'The bench stands in the rain from October on.',
  status: 'pending',
  by: 'ink',
  at: AT,
  reviews: [],
  responses: [],
  ...fields,
});

/**
 * The three records differ in shape: the first has choices with one consequence for each, the
 * second is all defaults, and the third has an empty detail.
 */
const QUESTIONS = [
  question({
    id: 'repairs',
    title: 'How many repairs can one afternoon take?',
    detail: 'Last time 31 people came.',
    choices: ['24, booked ahead', '16 booked, the rest by queue'],
    recommended: 0,
    consequences: ['Two an hour at each table.', "Room for neighbours who don't book online."],
  }),
  question({}),
  question({ id: 'nails', title: 'Long nails, or short ones?', detail: '' }),
];

/**
 * Sending does nothing, so the draft stays after a send. Without an argument, error is undefined.
 */
function useAnswer(error?: string) {
  const [draft, setDraft] = useState('');
  return { draft, error, onWrite: setDraft, onSend: nothing };
}

function Cards() {
  // Direction 0 means that nobody has moved yet; after the first move it is -1 or 1, and own
  // becomes true.
  const [place, setPlace] = useState<{ at: number; direction: -1 | 0 | 1 }>({
    at: 0,
    direction: 0,
  });
  const answer = useAnswer();
  const shown = QUESTIONS[place.at];
  // Adding the length before the remainder keeps the index from going negative: from 0 back gives
  // (0 - 1 + 3) % 3 = 2, and from 2 forward gives (2 + 1 + 3) % 3 = 0. The updater reads the
  // latest place, so quick moves add up.
  const move = (direction: -1 | 1) =>
    setPlace(({ at }) => ({
      at: (at + direction + QUESTIONS.length) % QUESTIONS.length,
      direction,
    }));
  // Stay below the hooks with this return: React needs them to run in the same order on each
  // render.
  if (!shown) return null;
  return (
    <div className="max-w-140">
      <DecisionCards
        question={shown}
        position={place.at}
        count={QUESTIONS.length}
        direction={place.direction}
        own={place.direction !== 0}
        source={{ label: 'Booking page asks what is broken', onOpen: nothing }}
        canAnswer
        answer={answer}
        onMove={move}
        onSkip={nothing}
      />
      <DecisionPosition position={place.at} count={QUESTIONS.length} onMove={move} />
    </div>
  );
}

function Band() {
  // Both questions get this one answer, so they share a draft and the error.
  const answer = useAnswer('Check your connection, then try again.');
  return (
    <div className="flex max-w-140 flex-col overflow-hidden rounded-xl shadow-sheet">
      <ProjectThreadQuestions questions={QUESTIONS.slice(0, 2)}>
        {(each) => <Question key={each.id} bot="Ink" question={each} canAnswer answer={answer} />}
      </ProjectThreadQuestions>
    </div>
  );
}

const fileProps = { at: AT, by: 'Ines Calder', onOpen: nothing, onShowInChat: nothing };

function FileList() {
  // Renaming the second file sets this state, and the row is drawn again with the new name.
  const [name, setName] = useState('who-takes-what.pdf');
  return (
    <div className="max-w-140">
      <ProjectFilesAdding files={[{ id: 1, name: 'last-time-in-june.jpg', progress: 0.4 }]} />
      <ul>
        <ProjectFileFolder name="Poster for the tram stop" count={1}>
          <ProjectFileRow {...fileProps} id="a" name="tram.png" image from="Poster" nested />
        </ProjectFileFolder>
        <ProjectFileRow
          {...fileProps}
          id="b"
          name={name}
          image={false}
          from="Project chat"
          notice="This file isn’t available any more."
          onRename={async (next) => setName(next)}
          onRemove={nothing}
        />
      </ul>
    </div>
  );
}

/**
 * The types of the made files are looked up by index, so both lists must keep the same order:
 * booking.html is at 2 and gets text/html.
 */
export const examples: Examples = {
  'Decision cards': Cards,
  'Questions of a bot': Band,
  'Library files': FileList,
  'Made in a project': () => (
    <ProjectMade
      items={['poster.png', 'parts-in-stock.csv', 'booking.html'].map((name, index) => ({
        id: name,
        name,
        type: ['image/png', 'text/csv', 'text/html'][index] ?? '',
        at: AT,
        from: 'Poster for the tram stop',
      }))}
      onOpen={nothing}
    />
  ),
  'Continue in project': () => (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="outline" />}>Channel</DropdownMenuTrigger>
      <DropdownMenuContent>
        <ContinueInProjectItems
          projects={[{ id: 'a', name: 'Repair café, March', server: 'Harbour Lane Workshop' }]}
          here="Harbour Lane Workshop"
          onNew={nothing}
          onPick={nothing}
        />
      </DropdownMenuContent>
    </DropdownMenu>
  ),
};
