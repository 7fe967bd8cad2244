interface Followed {
  /** How many times "back" can be pressed before the app is left. */
  depth: () => number
  address: () => string
  back: () => Promise<void> | void
  /** Opens an address that was typed by hand. */
  open: (address: string) => Promise<unknown>
}

/**
 * Keeps the browser's history as deep as the page stack, so that its back button closes one page or dialog.
 * The stack decides and the history follows, with one `history.go` at a time, since that call returns before the
 * browser has moved.
 */
export class BrowserHistory {
  private depth: number
  private following = false
  private arrived?: () => void

  constructor(private stack: Followed) {
    this.depth = (history.state as { depth?: number } | null)?.depth ?? 1
    history.replaceState({ depth: this.depth }, '')
    window.addEventListener('popstate', (event) => void this.moved(event.state as { depth?: number } | null))
  }

  async follow() {
    if (this.following) return
    this.following = true
    // Several changes in one task, such as back and then open, are applied together.
    await Promise.resolve()
    // Calculated again after each step: a sheet may open or close while the browser navigates.
    const wantedDepth = () => Math.max(1, this.stack.depth())
    while (this.depth !== wantedDepth()) {
      if (wantedDepth() < this.depth) await this.travel(wantedDepth() - this.depth)
      for (; this.depth < wantedDepth(); this.depth++) history.pushState({ depth: this.depth + 1 }, '', this.url())
    }
    if (location.hash !== this.url()) history.replaceState({ depth: this.depth }, '', this.url())
    this.following = false
  }

  private url() {
    return `#/${this.stack.address()}`
  }

  private travel(steps: number) {
    this.depth += steps
    return new Promise<void>((resolve) => {
      // "popstate" never fires when the browser has forgotten the entries. On a busy device it may be late, and after
      // the wait it would count as the user's "back".
      const timer = setTimeout(() => this.arrived?.(), 3000)
      this.arrived = () => {
        clearTimeout(timer)
        this.arrived = undefined
        resolve()
      }
      history.go(steps)
    })
  }

  private async moved(state: { depth?: number } | null) {
    if (this.arrived) return this.arrived()
    if (!state?.depth) {
      this.depth++
      history.replaceState({ depth: this.depth }, '')
      await this.stack.open(location.hash.replace(/^#\/?/, ''))
      return this.follow()
    }
    const steps = this.depth - state.depth
    this.depth = state.depth
    for (let step = 0; step < steps; step++) await this.stack.back()
    // A page may have refused to close, so the history is brought back in line with the stack.
    await this.follow()
  }
}
