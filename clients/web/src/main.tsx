// The window's start-up module: everything a window does before its first screen begins here.
import { createRoot } from 'react-dom/client';

const root = document.getElementById('root');
if (root) createRoot(root).render(<p>Corvantile</p>);
