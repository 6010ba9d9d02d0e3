export const COLORS = {
  accent: '#FF4500',
  go: '#22C55E',
  background: '#111111',
  surface: '#1C1C1E',
  surfaceLight: '#2C2C2E',
  text: '#FFFFFF',
  textSecondary: '#8E8E93',
  border: '#3A3A3C',
  danger: '#FF3B30',
  warning: '#FF9500',
  success: '#22C55E',
} as const;
