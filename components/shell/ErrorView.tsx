export { ErrorBoundary as ErrorView } from 'expo-router';
