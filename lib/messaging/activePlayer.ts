/** Anything that plays: a voice message or a video. */
interface Player {
  pause(): void;
}

let active: Player | null = null;

/** Only one thing plays at a time: whatever played before pauses. */
export function claimPlayback(player: Player): void {
  const previous = active;
  active = player;
  if (!previous || previous === player) return;
  try {
    previous.pause();
  } catch {
    // It has been closed meanwhile.
  }
}

export function releasePlayback(player: Player): void {
  if (active === player) active = null;
}
