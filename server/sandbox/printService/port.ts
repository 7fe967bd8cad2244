/** The port of the simulated print service. The app's own setting names 8000. */
export const printPort = () => Number(process.env.PRINT_PORT || 8000)
