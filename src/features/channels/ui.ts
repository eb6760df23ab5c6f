export { ChannelAdminsScreen } from './ChannelAdminsScreen';
export { ChannelScreen } from './ChannelScreen';
export { ChannelsSection } from './ChannelsSection';
export { DirectoryScreen } from './DirectoryScreen';
export { EditChannelScreen } from './EditChannelScreen';
