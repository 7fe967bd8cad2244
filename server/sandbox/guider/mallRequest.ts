import type { World } from '../world'

/** A request to the online mall. */
export interface MallRequest {
  world: World
  /** The guide of the token; 0 for open operations without one. */
  guideId: number
  form: Record<string, string>
  page: number
  origin: string
}
