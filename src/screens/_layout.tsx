export { ErrorScreen as ErrorBoundary } from '@/shell/ErrorScreen';
export { RootLayout as default } from '@/shell/RootLayout';
