import { tontineView } from '@/features/tontine';

export default tontineView('NewTontine');
