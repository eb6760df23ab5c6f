import { signedIn } from '../signedIn';
import { StatusViewer } from './StatusViewer';

export const StatusViewerScreen = signedIn(StatusViewer);
