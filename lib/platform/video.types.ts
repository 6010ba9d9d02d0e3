/** What others may do with a film that plays. */
export interface VideoPlayback {
  pause(): void;
}
