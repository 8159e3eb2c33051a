/*
 * Shows the cards as rows, in one section for each status and in the order of `columns`. The style
 * on the outer element is worked out from the cards of all sections together, so that their
 * numbers take up the same width and the titles line up across sections. Rows that are out of
 * sight can be skipped by the browser, which assumes 36 pixels for one it hasn't drawn yet.
 * Clicking a row hands on its card's id; picking and moving cards is left to the board.
 */
import { CardChips } from '#storybook/src/components/app/project/board/card-chips.tsx';
import type { CardLook } from '#storybook/src/components/app/project/board/card-look.ts';
import {
  projectList,
  projectRow,
  projectRowMeta,
  refColumn,
  refColumnStyle,
} from '#storybook/src/components/app/project/looks.ts';
import { ProjectSection } from '#storybook/src/components/app/project/project-section.tsx';
import { shortDate } from '#storybook/src/lib/format-time.ts';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';
import { statusMark } from '#storybook/src/lib/tickets/status-mark.tsx';

type CardListProps = {
  /**
   * The same shape that the board takes, so one result feeds both views. A status without cards
   * may be in it: the board draws an empty column for it, while here its section is left out.
   */
  readonly columns: readonly { readonly status: string; readonly cards: readonly CardLook[] }[];
  /** Nothing for a bot at the person's screen. */
  readonly isPrivate: boolean;
  /**
   * Gets the id alone, as a `CardLook` lacks the ticket's detail and its threads. The caller finds
   * the whole card by it.
   */
  readonly onOpen: (id: string) => void;
};

/** The same cards, one below the other. */
export const CardList = ({ columns, isPrivate, onOpen }: CardListProps) => (
  <div
    data-agent-hidden={isPrivate ? '' : undefined}
    style={refColumnStyle(columns.flatMap(({ cards }) => cards))}
    className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-2 pb-4"
  >
    <h2 className="sr-only">Cards by status</h2>
    {columns.map(
      ({ status, cards }) =>
        cards.length > 0 && (
          <ProjectSection
            key={status}
            band
            label={projectStatus(status)}
            icon={statusMark(status)}
            count={cards.length}
          >
            <ul className={projectList}>
              {cards.map((card) => (
                <li
                  key={card.id}
                  className="[contain-intrinsic-block-size:auto_36px] [content-visibility:auto]"
                >
                  <button
                    type="button"
                    data-card={card.id}
                    aria-label={`Open card ${card.ref}: ${card.title}`}
                    onClick={() => onOpen(card.id)}
                    className={projectRow}
                  >
                    <span className={`${projectRowMeta} ${refColumn}`}>{card.ref}</span>
                    {statusMark(card.status)}
                    <span dir="auto" className="min-w-0 flex-1 truncate">
                      {card.title}
                    </span>
                    <span className="flex min-w-0 shrink items-center gap-1 overflow-hidden @max-xl:hidden [&>:has(.truncate)]:shrink">
                      <CardChips card={card} />
                    </span>
                    <span className={`${projectRowMeta} min-w-11 text-end`}>
                      {shortDate(card.at)}
                    </span>
                  </button>
                </li>
              ))}
            </ul>
          </ProjectSection>
        ),
    )}
  </div>
);
