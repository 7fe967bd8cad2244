/** The pieces of a whole return, as its service may name them beside a page of lines. Else a total has those of the first page. */
export interface ReturnSums {
  qty?: number
}

/** The user who has made a return, as its service may say it. Without that everybody may change it where Sys0084 is 1. */
export const creatorOf = ({ createrId }: { createrId?: number }) => createrId

/*
 * The warehouses that take damaged goods are asked for with the organisations of the listed returns. Those of the companies above are assumed
 * to be among them. Otherwise a branch's goods have nowhere to go, and `useCirculation` has to name the user's organisation as well.
 */
