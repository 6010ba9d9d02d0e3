export { ChooseRecording as default } from '@/components/recording/ChooseRecording';
