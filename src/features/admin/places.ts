import { router } from 'expo-router';

export const openPerson = (id: string) => router.push({ pathname: '/admin/user', params: { id } });
export const openChannel = (id: string) => router.push(`/channel/${id}`);
