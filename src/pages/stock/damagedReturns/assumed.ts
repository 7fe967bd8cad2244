/** The pieces of a whole return, as its service is assumed to name them beside a page of lines. Without them a total reads 0. */
export interface ReturnSums {
  qty?: number
}
