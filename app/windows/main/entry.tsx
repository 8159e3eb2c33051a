import { createRoot } from 'react-dom/client';
import '#storybook/src/styles.css';

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element "root"');
createRoot(root).render(<h1>Plenora</h1>);
