import { channelsView } from '@/features/channels';

export default channelsView('DirectoryScreen');
