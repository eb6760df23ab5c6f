export { Modal as MovingModal } from 'react-native';
