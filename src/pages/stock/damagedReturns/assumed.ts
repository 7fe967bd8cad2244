/** The pieces of a whole return, as its service is assumed to name them beside a page of lines. Without them a total reads 0. */
export interface ReturnSums {
  qty?: number
}

/** The user who has made a return, as its service is assumed to say it. Without that nobody can change a saved one where Sys0084 is 1. */
export const creatorOf = ({ createrId }: { createrId?: number }) => createrId
