/** A piece of work that others can see running and wait for. */
export class Phase {
  private current: Promise<void> | null = null;

  get isRunning(): boolean {
    return this.current !== null;
  }

  async during<Result>(work: () => Promise<Result>): Promise<Result> {
    let end!: () => void;
    this.current = new Promise((resolve) => (end = resolve));
    try {
      return await work();
    } finally {
      this.current = null;
      end();
    }
  }

  /** Resolves when nothing runs, whatever the outcome was. */
  async settled(): Promise<void> {
    while (this.current) await this.current;
  }
}
