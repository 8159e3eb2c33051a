/*
 * Importing this draws the page small before the importer's code runs.
 */
import { drawSmall } from '#weftkit/testing/drawn.ts';

await drawSmall();
