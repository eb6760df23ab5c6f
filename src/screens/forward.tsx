import { useLocalSearchParams } from 'expo-router';
import { chatView } from '@/features/chat';

const ForwardScreen = chatView('ForwardScreen');
const ForwardStatusScreen = chatView('ForwardStatusScreen');

type Params = Partial<Record<'ids' | 'sk' | 'su' | 'stx' | 'sw' | 'sh' | 'sms', string>>;

export default function ForwardRoute() {
  const { ids = '', sk, ...status } = useLocalSearchParams<Params>();
  return sk ? <ForwardStatusScreen share={{ sk, ...status }} /> : <ForwardScreen ids={ids.split(',')} />;
}
