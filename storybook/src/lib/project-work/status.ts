const LABELS = new Map([
  ['open', 'Open'],
  ['in_progress', 'In progress'],
  ['blocked', 'Blocked'],
  ['done', 'Done'],
  ['pending', 'Waiting for you'],
  ['answered', 'Answered'],
  ['merged', 'Merged · not released'],
  ['closed', 'Closed'],
  ['passed', 'Pass reported'],
  ['failed', 'Failed'],
  ['completed', 'Completed · not released'],
  ['released', 'Release reported'],
  ['working', 'Working'],
  ['waiting', 'Waiting'],
  ['error', 'Needs attention'],
  ['idle', 'No current task'],
  ['paused', 'Paused'],
]);

/** What people call a status. One that nobody knows shows as it is. */
export const projectStatus = (status: string): string => LABELS.get(status) ?? status;
