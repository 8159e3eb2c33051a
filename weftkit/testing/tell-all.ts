/** Once the machine is gone, what a list held instead is all that is left to find the cause by. */
import { chai } from 'vitest';

chai.config.truncateThreshold = 1000;
