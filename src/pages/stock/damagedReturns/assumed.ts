/**
 * The number of pieces in a whole return, if its service sends it with a page of lines. Without it, each line beyond
 * the first page counts as one piece.
 */
export interface ReturnSums {
  qty?: number
}

/** The user who created a return, if its service sends it. Without it, everybody may change the return where Sys0084 is 1. */
export const creatorOf = ({ createrId }: { createrId?: number }) => createrId

/*
 * The warehouses for damaged goods are requested with the organisations of the listed returns. The answer is assumed to
 * include those of the companies above them. Otherwise a branch's goods have nowhere to go, and `useCirculation` has to send
 * the user's organisation as well.
 */
