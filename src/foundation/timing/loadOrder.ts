/** Numbers loads of the same data, because their responses can arrive in another order than they were requested. */
export class LoadOrder {
  private started = 0;
  private shown = 0;

  begin(): number {
    this.started += 1;
    return this.started;
  }
  isLatest(load: number): boolean {
    return load === this.started;
  }
  /** Whether a load that was started has not been shown. */
  get isLoading(): boolean {
    return this.shown < this.started;
  }
  /**
   * Call this with a response, and show it only if the result is true: no later one is shown. A later load that still
   * runs doesn't matter, because an action ends with its own load and needs the result shown.
   */
  show(load: number): boolean {
    if (load < this.shown) return false;
    this.shown = load;
    return true;
  }
  /** Makes the responses of all running loads outdated. */
  dropRunning(): void {
    this.shown = this.begin();
  }
}
