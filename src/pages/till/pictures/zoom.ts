/** Measured from the middle of the area. */
export interface Point {
  x: number
  y: number
}

/** How the picture lies in its area: as large as fits, times the scale, moved by x and y. */
export interface Lie extends Point {
  scale: number
}

export const whole: Lie = { scale: 1, x: 0, y: 0 }

const within = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value))

/** Zooms about a point of the screen, under which the picture stays where it is. */
export function zoomed(lie: Lie, factor: number, at: Point): Lie {
  const scale = within(lie.scale * factor, 0.4, 4)
  const grown = scale / lie.scale
  return { scale, x: at.x - (at.x - lie.x) * grown, y: at.y - (at.y - lie.y) * grown }
}

const middle = (points: Point[]): Point => ({
  x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
  y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
})
const spread = ([one, other]: Point[]) => (other ? Math.hypot(one.x - other.x, one.y - other.y) : 1)

/** Moves and zooms the picture with one or two fingers, but never out of sight. */
export function dragged(lie: Lie, before: Point[], after: Point[], area: { width: number; height: number }): Lie {
  const from = middle(before)
  const to = middle(after)
  const { scale, x, y } = zoomed(lie, spread(after) / (spread(before) || 1), from)
  const reach = Math.max(1, scale) / 2
  return {
    scale,
    x: within(x + to.x - from.x, -area.width * reach, area.width * reach),
    y: within(y + to.y - from.y, -area.height * reach, area.height * reach),
  }
}
