import './connect';
import { createRoot } from 'react-dom/client';
import { tr } from '../localization/locale_tools';
import { AboutView } from '../screens/small_windows/AboutView';
import { aboutBridge } from './about_bridge';
import { textsAreReady } from './common_start';

await textsAreReady;
document.title = tr('about');
createRoot(document.getElementById('root')!).render(<AboutView {...aboutBridge} />);
