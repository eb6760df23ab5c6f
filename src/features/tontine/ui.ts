export { TontineScreen } from './detail/TontineScreen';
export { JoinTontine } from './JoinTontine';
export { NewTontine } from './NewTontine';
export { SponsorScreen } from './SponsorScreen';
export { TontineList } from './TontineList';
