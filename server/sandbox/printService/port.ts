/** Where the simulated print service listens; the app's own setting names 8000. */
export const printPort = () => Number(process.env.PRINT_PORT || 8000)
