import { router } from 'expo-router';

export const openMap = () => router.push('/(tabs)/map');
