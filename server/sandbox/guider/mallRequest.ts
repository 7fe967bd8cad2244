import type { World } from '../world'

/** What the guides' mall is asked. */
export interface MallRequest {
  world: World
  /** Whose token it is; nobody's where anybody may ask. */
  guideId: number
  form: Record<string, string>
  page: number
  origin: string
}
